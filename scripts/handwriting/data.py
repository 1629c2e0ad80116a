"""Words to write, the hands to write them in, and batches of pictures made by ink.c."""
import ctypes as C, os, random, zlib
import numpy as np

CHARS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'-"
CODE = {c: i for i, c in enumerate(CHARS)}
H, MAXW = 32, 320

# Hands that training never sees: DEV to compare models while building, TEST for the reported figures.
DEV = ['patrick-hand', 'reenie-beanie', 'gloria-hallelujah', 'bad-script']
TEST = ['indie-flower', 'shadows-into-light', 'covered-by-your-grace', 'the-girl-next-door', 'long-cang', 'deb-Breip',
        'nanum-pen-script', 'kalam', 'gochi-hand', 'caveat', 'cedarville-cursive', 'marck-script']
DROP = ['caveat-brush', 'knewave', 'monsieur-la-doulaise', 'kaisei-decol']   # sister of a test hand; badly thinned
JOINED = ['EMSAllure', 'HersheyScript1', 'alex-brush', 'allura', 'birthstone', 'cedarville-cursive', 'condiment', 'cookie',
          'corinthia', 'damion', 'dancing-script', 'ephesis', 'grand-hotel', 'great-vibes', 'herr-von-muellerhoff',
          'homemade-apple', 'hurricane', 'italianno', 'kaushan-script', 'la-belle-aurore', 'licorice', 'marck-script',
          'meow-script', 'montecarlo', 'mr-de-haviland', 'ms-madi', 'pacifico', 'parisienne', 'playwrite-de-la', 'rochester',
          'sacramento', 'satisfy', 'tangerine', 'whisper', 'yellowtail', 'allison', 'freehand', 'pinyon-script', 'smooch', 'lobster', 'lobster-two', 'oleo-script']
ONLY_CAPS = ['deb-Because', 'deb-Humor', 'amatic-sc', 'permanent-marker', 'rock-salt']                  # their small letters are capitals too
NO_CAPS = ['deb-dkg']                     # their capitals are drawn hollow


class Hands:
    def __init__(self, path):
        z = np.load(path)
        self.names = [str(n) for n in z['names']]
        self.idx, self.adv = np.ascontiguousarray(z['index']), np.ascontiguousarray(z['adv'])
        self.start, self.pts = np.ascontiguousarray(z['start']), np.ascontiguousarray(z['pts'])
        for i, n in enumerate(self.names):
            if any(n.startswith(p) for p in ONLY_CAPS): self.idx[i, :26] = 0
            if any(n.startswith(p) for p in NO_CAPS): self.idx[i, 26:52] = 0
        self.joined = np.array([n in JOINED for n in self.names], np.uint8)
        self.lib = C.CDLL(os.path.abspath('ink.so'))
        p = lambda a: a.ctypes.data_as(C.c_void_p)
        self.p = p
        self.lib.set_fonts(len(self.names), len(CHARS), p(self.idx), p(self.adv), p(self.start), p(self.pts), p(self.joined))
        hidden = set(DEV + TEST + DROP)
        self.train = [i for i, n in enumerate(self.names) if n not in hidden]
        self.print = [i for i in self.train if not self.joined[i]]
        self.cursive = [i for i in self.train if self.joined[i]]
        self.can = (self.idx[:, :, 1] > 0)

    def id(self, name): return self.names.index(name)

    def pick(self, codes, rng):
        while True:
            f = rng.choice(self.print if rng.random() < 0.78 else self.cursive)
            if self.can[f, codes].all(): return f

    def batch(self, words, fonts, seed, strength, wild=False):
        codes = [np.array([CODE[c] for c in w], np.uint8) for w in words]
        off = np.r_[0, np.cumsum([len(c) for c in codes])].astype(np.int32)
        text, font = np.concatenate(codes), np.array(fonts, np.int32)
        mix = np.array(self.print, np.int32)
        out = np.empty((len(words), 3, H, MAXW), np.float32); width = np.empty(len(words), np.int32)
        p = self.p
        self.lib.batch(len(words), p(text), p(off), p(font), p(mix), len(mix), C.c_uint64(seed), C.c_float(strength), int(wild), p(out), p(width))
        return out, width, codes

    def strokes(self, word, font, seed, strength):
        t = np.array([CODE[c] for c in word], np.uint8)
        xy = np.zeros((20000, 2), np.float32); st = np.zeros(401, np.int32)
        n = self.lib.strokes(self.p(t), len(t), font, C.c_uint64(seed), C.c_float(strength), self.p(xy), self.p(st))
        return [xy[st[i]:st[i + 1]].copy() for i in range(n)]

    def image(self, strokes):
        xy = np.ascontiguousarray(np.concatenate(strokes), np.float32)
        st = np.r_[0, np.cumsum([len(s) for s in strokes])].astype(np.int32)
        out = np.zeros((3, H, MAXW), np.float32)
        return out, self.lib.image(self.p(xy), self.p(st), len(strokes), self.p(out))


def word_list(path='/usr/share/dict/american-english'):
    ws = [w.strip() for w in open(path, encoding='utf8')]
    return [w for w in ws if 2 <= len(w) <= 15 and all(c in CODE for c in w)]


def held_out(w): return zlib.crc32(w.lower().replace("'s", '').encode()) % 12 == 0


def misspell(w, rng):
    a = 'abcdefghijklmnopqrstuvwxyz'
    for _ in range(1 + (rng.random() < 0.3)):
        i = rng.randrange(len(w)); k = rng.randrange(5)
        if k == 0 and len(w) > 2: w = w[:i] + w[i + 1:]
        elif k == 1: w = w[:i] + w[i] + w[i:]
        elif k == 2 and i + 1 < len(w): w = w[:i] + w[i + 1] + w[i] + w[i + 2:]
        elif k == 3: w = w[:i] + rng.choice(a) + w[i + 1:]
        else: w = w[:i] + rng.choice(a) + w[i:]
    return w


class Texts:
    def __init__(self, words):
        self.words = [w for w in words if not held_out(w)]
        self.weight = np.cumsum([np.exp(-0.25 * max(0, len(w) - 5)) * (0.3 if "'" in w else 1) for w in self.words])

    def word(self, rng): return self.words[int(np.searchsorted(self.weight, rng.random() * self.weight[-1]))]

    def sample(self, rng):
        r = rng.random(); a = 'abcdefghijklmnopqrstuvwxyz'
        if r < 0.10: return rng.choice(CHARS[:52]) if rng.random() < 0.97 else rng.choice("'-")
        if r < 0.55: w = self.word(rng)
        elif r < 0.72: w = misspell(self.word(rng).lower(), rng)
        elif r < 0.87: w = ''.join(rng.choice(a) for _ in range(rng.randint(2, 7)))
        elif r < 0.94:
            w = self.word(rng).lower(); i = rng.randrange(len(w)); w = w[i:i + rng.randint(2, 4)]
        else:
            w = self.word(rng).lower()[:8]; i = rng.randint(1, len(w) - 1)
            w = w[:i] + ('-' if rng.random() < 0.6 else "'") + w[i:]
        r = rng.random()
        if r < 0.14: w = w[0].upper() + w[1:]
        elif r < 0.24: w = w.upper()
        elif r < 0.27: w = ''.join(c.upper() if rng.random() < 0.4 else c for c in w)
        return w
