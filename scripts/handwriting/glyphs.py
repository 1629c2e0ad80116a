"""Turns handwriting fonts into centre-line glyphs (polylines in units of the font's x-height).

usage: python3 glyphs.py FONTS_DIR OUT.npz
FONTS_DIR holds node_modules with the font packages (see README). Debian's fonts are read from
/usr/share/fonts. Each glyph is drawn, thinned to a one-pixel skeleton, and traced back to strokes.
"""
import glob, io, json, os, re, sys
from multiprocessing import Pool
import numpy as np
from PIL import Image, ImageDraw, ImageFont, ImageFilter
from fontTools.ttLib import TTFont

CHARS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ'-"
XH = 56  # x-height in pixels while tracing


def thin(a):
    """Zhang-Suen thinning of a boolean image."""
    a = np.pad(a.astype(np.uint8), 1)
    while True:
        changed = False
        for step in (0, 1):
            p = [np.roll(a, s, (0, 1)) for s in
                 ((1, 0), (1, -1), (0, -1), (-1, -1), (-1, 0), (-1, 1), (0, 1), (1, 1))]
            n = sum(p)
            t = sum((p[i] == 0) & (p[(i + 1) % 8] == 1) for i in range(8))
            if step == 0:
                c = (p[0] * p[2] * p[4] == 0) & (p[2] * p[4] * p[6] == 0)
            else:
                c = (p[0] * p[2] * p[6] == 0) & (p[0] * p[4] * p[6] == 0)
            kill = (a == 1) & (n >= 2) & (n <= 6) & (t == 1) & c
            if kill.any():
                a[kill] = 0
                changed = True
        if not changed:
            return a[1:-1, 1:-1].astype(bool)


def trace(sk, spur):
    """Skeleton pixels -> strokes (lists of (x, y)), joined straight through at crossings."""
    pts = {(int(x), int(y)) for y, x in zip(*np.nonzero(sk))}
    def nb(p):
        x, y = p
        four = [q for q in ((x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)) if q in pts]
        out = list(four)
        for dx in (1, -1):
            for dy in (1, -1):
                q = (x + dx, y + dy)
                if q in pts and (x + dx, y) not in pts and (x, y + dy) not in pts:
                    out.append(q)
        return out
    N = {p: nb(p) for p in pts}
    nodes = {p for p in pts if len(N[p]) != 2}
    seen, paths = set(), []
    for n in nodes:
        if not N[n]:
            paths.append([n])
        for q in N[n]:
            if (n, q) in seen:
                continue
            path, prev, cur = [n, q], n, q
            while cur not in nodes:
                nxt = [r for r in N[cur] if r != prev]
                if not nxt:
                    break
                prev, cur = cur, nxt[0]
                path.append(cur)
            seen.add((n, q)); seen.add((path[-1], path[-2]))
            paths.append(path)
    left = pts - {p for path in paths for p in path}
    while left:  # closed loops without a node
        s = next(iter(left)); path, prev, cur = [s], None, s
        while True:
            nxt = [r for r in N[cur] if r != prev and (r in left or r == s)]
            if not nxt: break
            prev, cur = cur, nxt[0]; path.append(cur)
            if cur == s: break
        left -= set(path); paths.append(path)
    # drop spurs: short branches with one free end at a crossing
    deg = {}
    for p in paths:
        for e in (p[0], p[-1]): deg[e] = deg.get(e, 0) + 1
    keep = []
    for p in paths:
        a, b = deg[p[0]], deg[p[-1]]
        if len(p) < spur and ((a == 1) != (b == 1)) and len(paths) > 1:
            continue
        keep.append(p)
    # junctions a few pixels apart count as one
    def close(a, b): return abs(a[0] - b[0]) <= 3 and abs(a[1] - b[1]) <= 3
    def heading(p, end):
        q = p if end == 0 else p[::-1]
        k = min(len(q) - 1, 9)
        v = np.array(q[k], float) - q[0]
        return v / (np.hypot(*v) + 1e-9)
    S = [list(p) for p in keep]
    while True:
        best = None
        for i in range(len(S)):
            for j in range(i + 1, len(S)):
                for ei in (0, -1):
                    for ej in (0, -1):
                        if len(S[i]) > 2 and len(S[j]) > 2 and close(S[i][ei], S[j][ej]):
                            c = float(heading(S[i], ei) @ heading(S[j], ej))
                            if c < -0.6 and (best is None or c < best[0]):
                                best = (c, i, j, ei, ej)
        if best is None:
            return S
        _, i, j, ei, ej = best
        a = S[i] if ei == -1 else S[i][::-1]
        b = S[j] if ej == 0 else S[j][::-1]
        S = [s for k, s in enumerate(S) if k not in (i, j)] + [a + b]


def tidy(path, step=0.07):
    """Smooth a pixel path and resample it evenly, in x-heights."""
    p = np.array(path, float) / XH
    if len(p) < 3:
        return np.array([p[0], p[0] + [0.0, 0.03]])
    for _ in range(4):
        q = p.copy(); q[1:-1] = (p[:-2] + 2 * p[1:-1] + p[2:]) / 4; p = q
    d = np.r_[0, np.cumsum(np.hypot(*np.diff(p, axis=0).T))]
    n = max(2, int(round(d[-1] / step)) + 1)
    t = np.linspace(0, d[-1], n)
    return np.c_[np.interp(t, d, p[:, 0]), np.interp(t, d, p[:, 1])]


def order(strokes):
    """A plausible writing order: left to right, small marks last; each from its top-left end."""
    out = []
    for s in strokes:
        if s[0] @ [1, 1.5] > s[-1] @ [1, 1.5]: s = s[::-1]
        out.append(s)
    size = [np.ptp(s, axis=0).max() for s in out]
    return [out[i] for i in sorted(range(len(out)), key=lambda i: (size[i] < 0.3, out[i][:, 0].min()))]


def load(path, size):
    if path.endswith(('.woff', '.woff2')):
        f = TTFont(path); f.flavor = None
        b = io.BytesIO(); f.save(b); b.seek(0)
        return ImageFont.truetype(b, size)
    return ImageFont.truetype(path, size)


def font_glyphs(job):
    name, path = job
    try:
        big = load(path, 400)
        b = big.getbbox('x', anchor='ls'); xh = -b[1]
        f = load(path, max(8, int(round(400 * XH / xh))))
        out = {}
        for ch in CHARS:
            w, h = 9 * XH, 8 * XH
            im = Image.new('L', (w, h)); ox, oy = 3 * XH, 5 * XH
            ImageDraw.Draw(im).text((ox, oy), ch, fill=255, font=f, anchor='ls')
            im = im.filter(ImageFilter.GaussianBlur(1.6))
            a = np.array(im) > 115
            if not a.any(): continue
            sk = thin(a)
            width = a.sum() / max(1, sk.sum())
            ss = [tidy(np.array(p) - [ox, oy]) for p in trace(sk, max(5, width * 0.8))]
            out[ch] = (f.getlength(ch) / XH, order(ss))
        return name, out
    except Exception as e:
        return name, str(e)


def svg_path(d, s, ox=0.0, flip=1.0):
    """M/L polylines of the single-line fonts."""
    strokes, cur = [], []
    for cmd, x, y in re.findall(r'([ML]?)\s*(-?[\d.]+(?:e-?\d+)?)[ ,]+(-?[\d.]+(?:e-?\d+)?)', d):
        if cmd == 'M' and cur: strokes.append(cur); cur = []
        cur.append(((float(x) - ox) * s, float(y) * s * flip))
    if cur: strokes.append(cur)
    res = []
    for p in strokes:
        p = np.array(p)
        if len(p) < 2: p = np.r_[p, p + 0.02]
        dd = np.r_[0, np.cumsum(np.hypot(*np.diff(p, axis=0).T))]
        n = max(2, int(round(dd[-1] / 0.07)) + 1); t = np.linspace(0, dd[-1], n)
        res.append(np.c_[np.interp(t, dd, p[:, 0]), np.interp(t, dd, p[:, 1])])
    return res


def line_fonts(root):
    for f in sorted(glob.glob(root + '/node_modules/hersheytext/svg_fonts/*.svg')):
        name = os.path.basename(f)[:-4]
        if re.search('Goth|Serif|Med', name): continue
        t = open(f, encoding='utf8').read(); g = {}
        for tag in re.findall(r'<glyph[^>]*>', t):
            u = re.search(r'unicode="([^"]*)"', tag); d = re.search(r'\bd="([^"]*)"', tag)
            w = re.search(r'horiz-adv-x="([^"]*)"', tag)
            if not u or not d: continue
            ch = u.group(1).replace('&apos;', "'").replace('&#39;', "'").replace('&#x27;', "'")
            if ch in CHARS and len(ch) == 1:
                g[ch] = (float(w.group(1)) if w else 500.0, d.group(1))
        if 'x' not in g: continue
        xs = np.concatenate(svg_path(g['x'][1], 1.0, 0, -1.0)); s = 1.0 / -xs[:, 1].min()
        yield name, {c: (w * s, svg_path(d, s, 0, -1.0)) for c, (w, d) in g.items()}


def jobs(root):
    seen = {}
    for d in sorted(glob.glob(root + '/node_modules/@fontsource/*/') + glob.glob(root + '/node_modules/@expo-google-fonts/*/')
                    + glob.glob(root + '/node_modules/@fontsource-variable/*/')):
        n = os.path.basename(d[:-1])
        c = (glob.glob(d + f'files/{n}-latin-400-normal.woff') or glob.glob(d + f'files/{n}-latin-300-normal.woff')
             or glob.glob(d + f'files/{n}-*latin*-normal.woff') or glob.glob(d + '400Regular/*.ttf')
             or glob.glob(d + 'files/*-latin-wght-normal.woff2'))
        if c: seen[n] = c[0]
    for p in sorted(glob.glob('/usr/share/fonts/**/*.[to]tf', recursive=True)):
        if re.search(r'/Breip.ttf|/dkg.ttf|bwht|Humor|Kristi|KleeOne-Regular|setofont.ttf|kiloji.ttf', p):
            seen['deb-' + os.path.basename(p)[:-4]] = p
    return sorted(seen.items())


if __name__ == '__main__':
    root, out = sys.argv[1:3]
    fonts = dict(line_fonts(root))
    with Pool(4) as pool:
        for n, g in pool.imap_unordered(font_glyphs, jobs(root)):
            if isinstance(g, str): print('skipped', n, g)
            elif len(g) < 50: print('skipped', n, 'has', len(g), 'glyphs')
            else: fonts[n] = g
    names = sorted(fonts)
    index = np.full((len(names), len(CHARS), 2), 0, np.int32)   # first stroke, number of strokes
    adv = np.zeros((len(names), len(CHARS)), np.float32)
    start, pts = [0], []
    for i, n in enumerate(names):
        for j, ch in enumerate(CHARS):
            if ch not in fonts[n]: continue
            w, ss = fonts[n][ch]
            adv[i, j] = w; index[i, j] = (len(start) - 1, len(ss))
            for s in ss:
                pts.append(s.astype(np.float32)); start.append(start[-1] + len(s))
    np.savez_compressed(out, names=np.array(names), chars=CHARS, index=index, adv=adv,
                        start=np.array(start, np.int32), pts=np.concatenate(pts))
    print(len(names), 'fonts,', len(start) - 1, 'strokes,', start[-1], 'points')
