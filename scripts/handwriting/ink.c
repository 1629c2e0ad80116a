// Makes distorted handwriting from centre-line glyphs, and turns strokes into the network's input.
// `prepare` and `draw` are the same steps as in recognise.ts: change both together.
// cc -O3 -march=native -shared -fPIC ink.c -o ink.so -lm
#include <math.h>
#include <stdint.h>
#include <string.h>

#define MAXP 20000
#define MAXS 400
#define H 32          // image height
#define MAXW 320      // largest image width

typedef struct { float x[MAXP], y[MAXP]; int start[MAXS + 1]; int n; } Ink; // n strokes

// ---------- random numbers
static __thread uint64_t rs = 88172645463325252ull;
static inline double uni(void) { rs ^= rs << 13; rs ^= rs >> 7; rs ^= rs << 17; return (rs >> 11) * (1.0 / 9007199254740992.0); }
static double gauss(void) { double u = uni() + 1e-12, v = uni(); return sqrt(-2 * log(u)) * cos(6.283185307 * v); }
static double clampd(double v, double a, double b) { return v < a ? a : v > b ? b : v; }
static double g3(void) { return clampd(gauss(), -2.5, 2.5); }

// ---------- glyphs
static int NF, NC; static const int *IDX, *START; static const float *ADV, *PTS; static const uint8_t *JOINED;
void set_fonts(int nf, int nc, const int *idx, const float *adv, const int *start, const float *pts, const uint8_t *joined) {
  NF = nf; NC = nc; IDX = idx; ADV = adv; START = start; PTS = pts; JOINED = joined;
}

static void add_point(Ink *k, double x, double y) {
  int e = k->start[k->n + 1];
  if (e < MAXP - 1) { k->x[e] = x; k->y[e] = y; k->start[k->n + 1] = e + 1; }
}
static void begin(Ink *k) { k->start[k->n + 1] = k->start[k->n]; }
static void end(Ink *k) { if (k->start[k->n + 1] > k->start[k->n] && k->n < MAXS - 2) k->n++; }

static __thread int WILD = 0; // in training, half of the words are by writers that no font knows
// One word in the hand of `font`, bent as a hurried finger bends it. d = strength of the distortion.
static void write_word(Ink *out, const uint8_t *text, int len, int font, const int *mix, int nmix, double d) {
  static __thread float px[4000], py[4000], qx[4000], qy[4000];
  out->n = 0; out->start[0] = out->start[1] = 0;
  int joined = JOINED[font];
  double asc = exp(0.22 * d * g3()), desc = exp(0.28 * d * g3()), caps = exp(0.12 * d * g3());
  double space = (joined ? 0.03 : 0.13) * d * g3() + (!joined && uni() < 0.12 ? 0.25 * uni() : 0);
  double messy = d * (0.4 + 1.2 * uni());                  // how uneven this writer is
  int smooth = (int)(uni() * uni() * 9 * d);               // corner cutting
  double tremor = uni() < 0.5 ? 0 : 0.02 * messy * uni();
  int links = !joined && uni() < 0.3 * d;                  // letters dragged together
  double often = 0.3 + 0.6 * uni();
  int mixed = nmix > 0 && uni() < (WILD ? 0.4 : 0.25) * d;
  double odd = WILD && uni() < 0.5 ? 0.5 + uni() : 0;     // strokes of other sizes, places and angles than the font's
  double cursor = 0, base = 0, grow = 0.04 * d * g3(), size = 1, ex = 0, ey = 0; int have_end = 0;
  double smallx = exp(0.1 * d * g3());
  for (int i = 0; i < len; i++) {
    int f = font, c = text[i];
    if (mixed && uni() < 0.6) { int m = mix[(int)(uni() * nmix)]; if (IDX[(m * NC + c) * 2 + 1]) f = m; }
    int s0 = IDX[(f * NC + c) * 2], ns = IDX[(f * NC + c) * 2 + 1];
    double adv = ADV[f * NC + c];
    base += 0.05 * messy * g3(); base *= 0.9; size *= exp(grow / (len + 1)); 
    double sc = size * exp(0.09 * messy * g3()), scx = sc * smallx * exp(0.08 * messy * g3());
    double a = 0.07 * messy * g3(), b = 0.05 * messy * g3(), up = asc * exp(0.1 * messy * g3()), dn = desc * exp(0.12 * messy * g3());
    if (c >= 26 && c < 52) up = caps * exp(0.1 * messy * g3());
    double gap = space + (joined ? 0.015 : 0.07) * messy * g3();
    if (!joined && uni() < 0.02 * d) gap += 0.5 * uni();
    // small slow bends inside the letter
    double w1 = 6.28 / (1.2 + 2 * uni()), w2 = 6.28 / (1.2 + 2 * uni()), p1 = 6.28 * uni(), p2 = 6.28 * uni();
    double A1 = (0.045 + 0.03 * odd) * messy * g3(), A2 = (0.045 + 0.03 * odd) * messy * g3();
    double lx = 1e9, ly = 0, rx = -1e9, ry = 0; int ends = 0;
    for (int s = s0; s < s0 + ns; s++) {
      int n = START[s + 1] - START[s]; const float *p = PTS + 2 * START[s];
      if (n > 3900) n = 3900;
      double length = 0.07 * (n - 1);
      if (ns > 1 && length < 0.25 && uni() < 0.05 * d) continue;       // a forgotten dot
      double ox = (0.04 + 0.05 * odd) * messy * g3(), oy = (0.04 + 0.05 * odd) * messy * g3();
      double zx = 1, zy = 1, turn = 0, mx = 0, my = 0;
      if (odd > 0) {
        zx = exp(0.13 * odd * g3()); zy = exp(0.1 * odd * g3()); turn = 0.1 * odd * g3();
        for (int j = 0; j < n; j++) { mx += p[2 * j] / n; my += p[2 * j + 1] / n; }
      }
      if (length < 0.25 && ns > 1) { ox += 0.15 * messy * g3(); oy += 0.12 * messy * g3(); }
      int from = 0, to = n;
      if (length > 0.7) { if (uni() < 0.25) from = (int)(uni() * 3 * messy); if (uni() < 0.25) to = n - (int)(uni() * 3 * messy); }
      if (to - from < 2) { from = 0; to = n; }
      int m = 0;
      for (int j = from; j < to; j++) {
        double x = p[2 * j], y = p[2 * j + 1];
        if (odd > 0) { double u = (x - mx) * zx, v = (y - my) * zy; x = mx + u - turn * v; y = my + v + turn * u; }
        if (y < -1) y = -1 + (y + 1) * up; else if (y > 0) y *= dn;
        double bx = x + A1 * sin(w1 * y + p1) + a * y, by = y + A2 * sin(w2 * x + p2) + b * (x - adv / 2);
        px[m] = bx + ox; py[m] = by + oy; m++;
      }
      int k = length > 0.5 ? smooth : smooth / 4;
      while (k-- > 0) {
        for (int j = 1; j < m - 1; j++) { qx[j] = (px[j - 1] + 2 * px[j] + px[j + 1]) / 4; qy[j] = (py[j - 1] + 2 * py[j] + py[j + 1]) / 4; }
        for (int j = 1; j < m - 1; j++) { px[j] = qx[j]; py[j] = qy[j]; }
      }
      if (m > 4 && uni() < 0.2 * d) { // the pen runs on past the end
        double e = 0.25 * messy * uni(); int at = uni() < 0.7;
        int u = at ? m - 1 : 0, v = at ? m - 4 : 3;
        double dx = px[u] - px[v], dy = py[u] - py[v], l = hypot(dx, dy) + 1e-6;
        px[u] += e * dx / l; py[u] += e * dy / l;
      }
      double tx = 0, ty = 0; int skip = uni() < 0.3 ? 1 + (int)(uni() * 3) : 1;
      begin(out);
      for (int j = 0; j < m; j++) {
        tx = 0.7 * tx + tremor * gauss(); ty = 0.7 * ty + tremor * gauss();
        if (j % skip && j != m - 1) continue;
        double X = cursor + px[j] * scx + tx, Y = base + py[j] * sc + ty;
        add_point(out, X, Y);
        if (j == 0 || j == m - 1) {
          if (X + 0.4 * (Y < base - 1.1 ? -1 : 0) > rx) { rx = X; ry = Y; }
          if (ends == 0 || uni() < 0.35) { lx = X; ly = Y; }   // where the next letter is entered: often its first end
          ends++;
        }
      }
      end(out);
    }
    if (links && have_end && uni() < often && c < 26 && hypot(lx - ex, ly - ey) < 1.8) {
      begin(out); double mx = (lx + ex) / 2, my = (ly + ey) / 2 + 0.15 * g3() * uni();
      for (int j = 0; j <= 8; j++) { double t = j / 8.0, u = 1 - t; add_point(out, u * u * ex + 2 * u * t * mx + t * t * lx, u * u * ey + 2 * u * t * my + t * t * ly); }
      end(out);
    }
    have_end = c < 26; ex = rx; ey = ry;
    cursor += adv * scx + gap;
  }
  // the whole word: stretch, slant, slope, waves
  double sx = exp(0.22 * d * g3()), sh = clampd(0.08 + 0.2 * d * gauss(), -0.4, 0.7), th = 0.06 * d * g3() * (uni() < 0.2 ? 2 : 1);
  double amp = 0.12 * d * g3(), wl = 6.28 / (3 + 8 * uni()), ph = 6.28 * uni(), ax = 0.08 * d * g3(), wx = 6.28 / (2 + 5 * uni()), pp = 6.28 * uni();
  double co = cos(th), si = sin(th);
  for (int i = 0; i < out->start[out->n]; i++) {
    double x = out->x[i], y = out->y[i];
    y += amp * sin(wl * x + ph); x += ax * sin(wx * x + pp); x = x * sx - sh * y;
    out->x[i] = co * x - si * y; out->y[i] = si * x + co * y;
  }
  if (uni() < 0.015 * d && out->n) { // an accidental touch
    int j = (int)(uni() * out->start[out->n]); double x = out->x[j] + 0.5 * g3(), y = out->y[j] + 0.8 * g3();
    begin(out); add_point(out, x, y); add_point(out, x + 0.08 * g3(), y + 0.08 * g3()); end(out);
  }
}

// ---------- strokes -> evenly spaced points of normal size. Returns the image width.
static int prepare(const Ink *in, Ink *o) {
  int total = in->start[in->n];
  double x0 = 1e30, x1 = -1e30, y0 = 1e30, y1 = -1e30;
  for (int i = 0; i < total; i++) { if (in->x[i] < x0) x0 = in->x[i]; if (in->x[i] > x1) x1 = in->x[i]; if (in->y[i] < y0) y0 = in->y[i]; if (in->y[i] > y1) y1 = in->y[i]; }
  double size = fmax(fmax(y1 - y0, (x1 - x0) / 8), 1e-6), step = size / 32;
  o->n = 0; o->start[0] = o->start[1] = 0;
  for (int s = 0; s < in->n; s++) {
    int a = in->start[s], b = in->start[s + 1]; double len = 0;
    for (int i = a + 1; i < b; i++) len += hypot(in->x[i] - in->x[i - 1], in->y[i] - in->y[i - 1]);
    int n = (int)fmax(1, floor(len / step + 0.5)); double gap = len / n, at = 0; int i = a;
    begin(o);
    for (int k = 0; k <= n; k++) {
      double want = k * gap, l = 0;
      while (i < b - 1 && at + (l = hypot(in->x[i + 1] - in->x[i], in->y[i + 1] - in->y[i])) < want) { at += l; i++; }
      if (i >= b - 1) { add_point(o, in->x[b - 1], in->y[b - 1]); continue; }
      double t = l > 0 ? (want - at) / l : 0;
      add_point(o, in->x[i] + t * (in->x[i + 1] - in->x[i]), in->y[i] + t * (in->y[i + 1] - in->y[i]));
    }
    int p = o->start[o->n], q = o->start[o->n + 1]; double lx = o->x[p], ly = o->y[p];
    for (int j = p + 1; j < q - 1; j++) { // light smoothing
      double cx = o->x[j], cy = o->y[j];
      o->x[j] = (lx + 2 * cx + o->x[j + 1]) / 4; o->y[j] = (ly + 2 * cy + o->y[j + 1]) / 4; lx = cx; ly = cy;
    }
    end(o);
  }
  // slope of the line of writing; hardly touched in short words, where it can't be told
  int n = o->start[o->n]; double ax = 0, ay = 0, xx = 0, xy = 0, yy = 0;
  for (int i = 0; i < n; i++) { ax += o->x[i] / n; ay += o->y[i] / n; }
  for (int i = 0; i < n; i++) { double x = o->x[i] - ax, y = o->y[i] - ay; xx += x * x; xy += x * y; yy += y * y; }
  double slope = xy / (xx + 12 * yy + 1e-9);
  for (int i = 0; i < n; i++) o->y[i] -= slope * o->x[i];
  // slant, from the steep parts
  double sxy = 0, syy = 0.5 * size;
  for (int s = 0; s < o->n; s++) for (int i = o->start[s] + 1; i < o->start[s + 1]; i++) {
    double dx = o->x[i] - o->x[i - 1], dy = o->y[i] - o->y[i - 1], l = hypot(dx, dy);
    if (l > 0 && fabs(dy) > 0.6 * fabs(dx)) { sxy += dx * dy / l; syy += dy * dy / l; }
  }
  double k = clampd(sxy / syy, -0.8, 0.8);
  for (int i = 0; i < n; i++) o->x[i] -= k * o->y[i];
  // height from the spread of the ink, width from the number of upright strokes
  double L = 1e-9, m = 0, v = 0, up = 0; x0 = 1e30; x1 = -1e30; y0 = 1e30; y1 = -1e30;
  for (int i = 0; i < n; i++) { if (o->x[i] < x0) x0 = o->x[i]; if (o->x[i] > x1) x1 = o->x[i]; if (o->y[i] < y0) y0 = o->y[i]; if (o->y[i] > y1) y1 = o->y[i]; }
  for (int s = 0; s < o->n; s++) for (int i = o->start[s] + 1; i < o->start[s + 1]; i++) {
    double dx = o->x[i] - o->x[i - 1], dy = o->y[i] - o->y[i - 1], l = hypot(dx, dy), y = (o->y[i] + o->y[i - 1]) / 2 - y0;
    L += l; m += l * y; v += l * y * y; up += fabs(dy);
  }
  m /= L; double w = x1 - x0, h = y1 - y0, sd = fmax(sqrt(fmax(v / L - m * m, 0)), fmax(0.02 * w, 1e-6));
  double sy = fmin(6.5 / sd, (H - 3) / fmax(h, 1e-6));
  double sx = clampd(6.2 * up / (3.5 * sd) / fmax(w, 1e-6), 0.5 * sy, 1.7 * sy);
  sx = fmin(sx, (MAXW - 8) / fmax(w, 1e-6));
  double oy = clampd(H / 2.0 - m * sy, 1.5, fmax(1.5, H - 1.5 - h * sy));
  for (int i = 0; i < n; i++) { o->x[i] = (o->x[i] - x0) * sx + 4; o->y[i] = (o->y[i] - y0) * sy + oy; }
  int W = (int)ceil(w * sx) + 8;
  return W + (W & 1);
}

// ---------- points -> image of 3 planes: ink, and its direction as cos 2a, sin 2a
static void draw(const Ink *k, float *im, int W, int stride) {
  float *c = im + H * stride, *s = c + H * stride;
  for (int t = 0; t < k->n; t++) for (int i = k->start[t] + 1; i < k->start[t + 1]; i++) {
    double ax = k->x[i - 1], ay = k->y[i - 1], dx = k->x[i] - ax, dy = k->y[i] - ay, ll = dx * dx + dy * dy;
    double c2 = ll > 1e-9 ? (dx * dx - dy * dy) / ll : 0, s2 = ll > 1e-9 ? 2 * dx * dy / ll : 0;
    int xa = (int)fmax(0, floor(fmin(ax, ax + dx) - 1.3)), xb = (int)fmin(W - 1, ceil(fmax(ax, ax + dx) + 1.3));
    int ya = (int)fmax(0, floor(fmin(ay, ay + dy) - 1.3)), yb = (int)fmin(H - 1, ceil(fmax(ay, ay + dy) + 1.3));
    for (int y = ya; y <= yb; y++) for (int x = xa; x <= xb; x++) {
      double u = ll > 1e-9 ? clampd(((x - ax) * dx + (y - ay) * dy) / ll, 0, 1) : 0;
      double v = fmin(1, 1.3 - hypot(x - ax - u * dx, y - ay - u * dy));
      int at = y * stride + x;
      if (v > im[at]) { im[at] = v; c[at] = v * c2; s[at] = v * s2; }
    }
  }
}

// ---------- entry points for Python
// n words -> images (n, 3, H, MAXW) and their widths
void batch(int n, const uint8_t *text, const int *off, const int *font, const int *mix, int nmix, uint64_t seed, float strength, int wild, float *out, int *width) {
  static __thread Ink a, b;
  rs = seed * 0x9E3779B97F4A7C15ull | 1; for (int i = 0; i < 8; i++) uni();
  memset(out, 0, sizeof(float) * (size_t)n * 3 * H * MAXW);
  WILD = wild;
  for (int i = 0; i < n; i++) {
    write_word(&a, text + off[i], off[i + 1] - off[i], font[i], mix, nmix, strength * (wild ? 0.6 + 0.5 * uni() : 1));
    width[i] = prepare(&a, &b);
    draw(&b, out + (size_t)i * 3 * H * MAXW, width[i], MAXW);
  }
}
// one word as strokes (x-height = 1): for test data and pictures
int strokes(const uint8_t *text, int len, int font, uint64_t seed, float strength, float *xy, int *start) {
  static __thread Ink a;
  rs = seed * 0x9E3779B97F4A7C15ull | 1; for (int i = 0; i < 8; i++) uni();
  WILD = 0; write_word(&a, text, len, font, 0, 0, strength);
  for (int i = 0; i < a.start[a.n]; i++) { xy[2 * i] = a.x[i]; xy[2 * i + 1] = a.y[i]; }
  memcpy(start, a.start, sizeof(int) * (a.n + 1)); return a.n;
}
// given strokes -> image (3, H, MAXW); returns the width
int image(const float *xy, const int *start, int n, float *out) {
  static __thread Ink a, b;
  a.n = n; memcpy(a.start, start, sizeof(int) * (n + 1));
  for (int i = 0; i < start[n]; i++) { a.x[i] = xy[2 * i]; a.y[i] = xy[2 * i + 1]; }
  memset(out, 0, sizeof(float) * 3 * H * MAXW);
  int W = prepare(&a, &b); draw(&b, out, W, MAXW); return W;
}
