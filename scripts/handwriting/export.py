"""Writes the trained network, in 8 bits, and the habits of English spelling to one file for the app.

usage: python3 export.py MODEL.pt ink.bin [--hide]   --hide: without the words that the test sets are made of
"""
import functools, json, struct, sys
from collections import Counter, defaultdict
import numpy as np, torch
from data import CHARS, held_out, word_list
from model import Net

CHANCE_STEP = 0.05


def fold(seq):
    """A filter with its batch normalisation made part of it."""
    c, n = seq
    s = (n.weight / torch.sqrt(n.running_var + n.eps)).detach()
    return c, c.weight.detach() * s[:, None, None, None], (n.bias - n.running_mean * s).detach()


def layers(net):
    for s in (net.a, net.b, net.c, net.d): yield *fold(s), 0, True
    for b in net.line:
        yield *fold(b.deep), 0, True
        yield *fold(b.mix), 2, True      # adds what went into `deep`
    yield net.out, net.out.weight.detach(), net.out.bias.detach(), 0, False


SYMBOLS = "$abcdefghijklmnopqrstuvwxyz'-"
LONGEST = 5


def habits(hide):
    """How likely each symbol is after up to five others, from a word list: `followers` and `chances` of habits.ts."""
    words = {w.lower() for w in word_list() if not w.endswith("'s") and not (hide and held_out(w))}
    after, seen = defaultdict(Counter), Counter()
    for w in words:
        t, weight = '$' + w + '$', np.exp(-0.2 * max(0, len(w) - 5))
        for i in range(1, len(t)):
            for n in range(min(i, LONGEST) + 1):
                after[t[i - n:i]][t[i]] += weight; seen[t[i - n:i + 1]] += 1

    @functools.lru_cache(None)
    def chance(h, c):
        low = chance(h[1:], c) if h else 1 / len(SYMBOLS)
        n = sum(after[h].values()); trust = n / (n + len(after[h])) if n else 0
        return trust * (after[h][c] / n if n else 0) + (1 - trust) * low

    followers, chances, level = [], [], ['']
    for length in range(LONGEST + 1):
        longer = []
        for h in level:
            # what was seen once only costs more room than it helps
            cs = [c for c in SYMBOLS if length == 0 or (c in after[h] and (len(h) < 3 or seen[h + c] > 1))]
            followers.append(sum(1 << SYMBOLS.index(c) for c in cs))
            chances += [round(-np.log(chance(h, c)) / CHANCE_STEP) for c in cs]
            longer += [h + c for c in cs if c != '$' or not h]
        level = longer
    return np.array(followers, '<u4'), np.clip(chances, 0, 255).astype(np.uint8)


if __name__ == '__main__':
    net = Net(); net.load_state_dict(torch.load(sys.argv[1])['net']); net.eval()
    head, body = [], b''
    for c, w, b, add, cut in layers(net):
        o, i, r, k = w.shape; w = w.permute(0, 2, 3, 1).reshape(o, -1).numpy()
        scale = np.maximum(np.abs(w).max(1), 1e-8) / 127
        body += scale.astype('<f4').tobytes() + b.numpy().astype('<f4').tobytes() + np.round(w / scale[:, None]).astype(np.int8).tobytes()
        head.append({'inputs': c.in_channels, 'outputs': o, 'size': [r, k], 'step': list(c.stride), 'border': list(c.padding),
                     'single': c.groups > 1, 'add': add, 'cut': cut})
    followers, chances = habits('--hide' in sys.argv)
    h = json.dumps({'letters': CHARS, 'contexts': len(followers), 'chanceStep': CHANCE_STEP, 'layers': head}, separators=(',', ':')).encode()
    data = b'INK2' + struct.pack('<I', len(h)) + h + body + followers.tobytes() + chances.tobytes()
    open(sys.argv[2], 'wb').write(data); print(len(data), 'bytes')
