"""Trains the network on handwriting made on the fly.

usage: OMP_WAIT_POLICY=PASSIVE python3 train.py GLYPHS.npz MODEL.pt --minutes 60 [--start OLD.pt] [--threads 4]
"""
import argparse, math, os, queue, random, threading, time
import numpy as np, torch, torch.nn.functional as F
from data import CODE, DEV, CHARS, Hands, Texts, held_out, word_list
from model import Net

a = argparse.ArgumentParser()
a.add_argument('glyphs'); a.add_argument('out'); a.add_argument('--minutes', type=float, default=60)
a.add_argument('--start', default=''); a.add_argument('--threads', type=int, default=3)
a.add_argument('--makers', type=int, default=1); a.add_argument('--rate', type=float, default=3e-3)
a.add_argument('--batch', type=int, default=64); a.add_argument('--strength', type=float, default=1.0)
a.add_argument('--seed', type=int, default=1)
o = a.parse_args()
torch.set_num_threads(o.threads); torch.manual_seed(o.seed)

hands, words = Hands(o.glyphs), word_list()
texts = Texts(words)
BLANK = len(CHARS)
pools, begin = queue.Queue(4), time.time()
done = lambda: (time.time() - begin) / 60 / o.minutes


def maker(seed):
    """Makes pools of 1024 words, sorted by width so that batches need little padding."""
    rng = random.Random(seed)
    while done() < 1:
        ws = [texts.sample(rng) for _ in range(1024)]
        fs = [hands.pick([CODE[c] for c in w], rng) for w in ws]
        s = o.strength * (1 if o.start else min(1, 0.4 + 6 * done()))
        im, width, codes = hands.batch(ws, fs, rng.getrandbits(62), s, wild=True)
        order = np.argsort(width); cuts = list(range(0, 1024, o.batch)); rng.shuffle(cuts)
        for c in cuts:
            i = order[c:c + o.batch]; W = int(width[i].max())
            pools.put((torch.from_numpy(im[i][:, :, :, :W].copy()), width[i], [codes[j] for j in i]))


def letters(path):
    out, last = [], BLANK
    for c in path:
        if c != last and c != BLANK: out.append(CHARS[c])
        last = c
    return ''.join(out)


def distance(a, b):
    d = list(range(len(b) + 1))
    for i, x in enumerate(a, 1):
        p, d[0] = d[0], i
        for j, y in enumerate(b, 1): p, d[j] = d[j], min(d[j] + 1, d[j - 1] + 1, p + (x != y))
    return d[-1]


def check(net):
    """Letter error and whole words right, with unseen words in the DEV hands."""
    rng = random.Random(7); ws = [w for w in words if held_out(w) and w.islower() and len(w) < 10]
    net.eval(); res = []
    for f in DEV:
        t = rng.sample(ws, 150); im, width, _ = hands.batch(t, [hands.id(f)] * 150, 99, 0.9)
        with torch.no_grad(): y = net(torch.from_numpy(im[:, :, :, :int(width.max())]).contiguous(memory_format=torch.channels_last)).argmax(1).numpy()
        got = [letters(y[i, :width[i] // 2]) for i in range(150)]
        res.append((sum(distance(a, b) for a, b in zip(t, got)) / sum(map(len, t)), np.mean([a == b for a, b in zip(t, got)])))
    net.train(); return res


net = Net().to(memory_format=torch.channels_last)
if o.start: net.load_state_dict(torch.load(o.start)['net'])
slow = {k: v.clone() for k, v in net.state_dict().items()}   # running average of the weights: steadier than the last ones
decay = [p for p in net.parameters() if p.ndim > 1]; rest = [p for p in net.parameters() if p.ndim == 1]
opt = torch.optim.AdamW([{'params': decay, 'weight_decay': 0.02}, {'params': rest, 'weight_decay': 0}], lr=o.rate)
for i in range(o.makers): threading.Thread(target=maker, args=(o.seed * 100 + i,), daemon=True).start()
step, mean, said = 0, 0.0, time.time()
while done() < 1:
    x, width, codes = pools.get()
    for g in opt.param_groups: g['lr'] = o.rate * min(1, (step + 1) / 300) * (0.02 + 0.98 * 0.5 * (1 + math.cos(math.pi * min(1, done()))))
    y = net(x.contiguous(memory_format=torch.channels_last)).log_softmax(1).permute(2, 0, 1)
    loss = F.ctc_loss(y, torch.from_numpy(np.concatenate(codes).astype(np.int64)), torch.from_numpy(width // 2).long(),
                      torch.tensor([len(c) for c in codes]), blank=BLANK, zero_infinity=True)
    opt.zero_grad(); loss.backward(); torch.nn.utils.clip_grad_norm_(net.parameters(), 2.0); opt.step()
    step += 1; mean += 0.01 * (loss.item() - mean) if step > 1 else loss.item()
    if step % 10 == 0:
        k = min(0.98, step / (step + 100))
        for n, v in net.state_dict().items():
            if v.is_floating_point(): slow[n].mul_(k).add_(v, alpha=1 - k)
            else: slow[n].copy_(v)
    if time.time() - said > 120 or done() >= 1:
        said = time.time(); fast = {k: v.clone() for k, v in net.state_dict().items()}
        net.load_state_dict(slow); r = check(net)
        torch.save({'net': slow, 'step': step, 'batch': o.batch}, o.out + '.tmp'); os.replace(o.out + '.tmp', o.out)
        net.load_state_dict(fast)
        print(f'{time.time() - begin:.0f}s step {step} loss {mean:.3f} ' + ' '.join(f'{n} {e:.3f}/{w:.2f}' for n, (e, w) in zip(DEV, r)), flush=True)
