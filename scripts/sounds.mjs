// Makes the sounds of the interface: `node scripts/sounds.mjs` writes app/art/sounds/. They are one family: little
// wooden bars and a duck, soft, short, and all in C major, so that two at once still sound like friends.
import { Mp3Encoder } from "@breezystack/lamejs";
import { writeFileSync, mkdirSync } from "node:fs";

const rate = 22050;
const notes = {
  C4: 261.6,
  E4: 329.6,
  G4: 392,
  A4: 440,
  C5: 523.3,
  D5: 587.3,
  E5: 659.3,
  G5: 784,
  A5: 880,
  C6: 1046.5,
  E6: 1318.5,
  G6: 1568,
};

/** A wooden bar: the note, its fourth partial, and the mallet's knock, which dies at once. */
const bar = (note, { at = 0, loud = 1, decay = 0.09 } = {}) => {
  const pitch = notes[note] ?? note;
  return {
    at,
    length: decay * 5,
    loud,
    wave: (t) =>
      Math.sin(2 * Math.PI * pitch * t) * Math.exp(-t / decay) +
      0.28 * Math.sin(2 * Math.PI * pitch * 3.93 * t) * Math.exp((-t / decay) * 5) +
      0.22 * knock(t),
  };
};
const knock = (t) => noise(t) * Math.exp(-t / 0.004);

/** Always the same noise, so that the files only change when a sound does. */
const noise = (t) => {
  const x = Math.sin(Math.round(t * rate) * 12.9898) * 43758.5453;
  return 2 * (x - Math.floor(x)) - 1;
};

/** A tone that slides from one pitch to another: a bubble, a drop, a sigh. */
const slide = (from, to, length, { at = 0, loud = 1, decay = length / 3 } = {}) => ({
  at,
  length,
  loud,
  wave: (t) => Math.sin(2 * Math.PI * (from * t + ((to - from) * t * t) / (2 * length))) * Math.exp(-t / decay),
});

/** Paper: soft noise that swells and fades. */
const rustle = (length, { at = 0, loud = 1, dark = 0.25 } = {}) => {
  let kept = 0;
  return { at, length, loud, wave: (t) => (kept += dark * (noise(t) - kept)) * Math.sin((Math.PI * t) / length) ** 2 };
};

/** Zolu: a reedy tone through a bill that opens and closes. */
const quack = (pitch, length, { at = 0, loud = 1 } = {}) => {
  let phase = 0;
  let [x, y] = [0, 0];
  return {
    at,
    length,
    loud,
    wave: (t) => {
      const open = Math.sin(Math.PI * Math.min(1, t / length)) ** 0.6;
      phase += (pitch * (1.12 - (0.3 * t) / length)) / rate;
      const reed = 2 * (phase % 1) - 1 + 0.15 * noise(t);
      // One resonance, which rises as the bill opens.
      const formant = 2 * Math.sin((Math.PI * (700 + 700 * open)) / rate);
      y += formant * x;
      x += formant * (reed - y - 0.3 * x);
      return x * open * 0.5;
    },
  };
};

const sounds = {
  tap: [slide(420, 980, 0.09, { decay: 0.03 })],
  page: [
    rustle(0.2, { dark: 0.5 }),
    rustle(0.14, { at: 0.13, loud: 0.7 }),
    bar("G5", { at: 0.2, loud: 0.12, decay: 0.03 }),
  ],
  unit: [bar("G4", { decay: 0.06 }), bar("C5", { at: 0.07, decay: 0.07 })],
  right: [bar("E5"), bar("G5", { at: 0.08 }), bar("C6", { at: 0.16, decay: 0.11 })],
  wrong: [bar("G4"), bar("E4", { at: 0.12, decay: 0.1 })],
  key: [bar("C5", { decay: 0.025 })],
  delete: [bar("A4", { decay: 0.025 }), slide(500, 260, 0.07, { loud: 0.4 })],
  refused: [bar("E4", { decay: 0.035 }), bar("E4", { at: 0.09, decay: 0.04 })],
  ding: [bar("G5", { decay: 0.13 }), bar("G6", { loud: 0.3, decay: 0.1 })],
  quack: [quack(235, 0.17), quack(215, 0.2, { at: 0.21, loud: 0.85 })],
  lowScore: [bar("C5"), bar("D5", { at: 0.11 }), bar("C5", { at: 0.22, decay: 0.12 })],
  highScore: [
    bar("C5"),
    bar("E5", { at: 0.08 }),
    bar("G5", { at: 0.16 }),
    bar("C6", { at: 0.24, decay: 0.15 }),
    bar("E6", { at: 0.32, loud: 0.5, decay: 0.15 }),
  ],
  card: [rustle(0.1, { dark: 0.6 }), bar("E5", { at: 0.07, loud: 0.7, decay: 0.06 })],
  hit: [
    slide(300, 90, 0.16, { loud: 1.2, decay: 0.05 }),
    rustle(0.05, { loud: 1, dark: 0.7 }),
    bar("G4", { at: 0.03, loud: 0.5, decay: 0.05 }),
  ],
  miss: [slide(520, 240, 0.26, { decay: 0.12 }), bar("C4", { at: 0.24, loud: 0.5, decay: 0.06 })],
  defeated: [
    bar("C5", { decay: 0.08 }),
    bar("A4", { at: 0.1, decay: 0.08 }),
    bar("E4", { at: 0.2, decay: 0.1 }),
    slide(330, 110, 0.35, { at: 0.3, loud: 0.5, decay: 0.16 }),
  ],
};

/** How loud each is heard, as the mean power of its loudest 50 ms; quieter where it comes with every tap. */
const level = { tap: 0.05, key: 0.05, delete: 0.05, page: 0.04, card: 0.05, unit: 0.07, refused: 0.07, quack: 0.08 };

/** What is left on a phone, whose small speaker has little below 500 Hz. */
function onPhone(samples) {
  const kept = 1 / (1 + (2 * Math.PI * 500) / rate);
  let [out, before] = [0, 0];
  return samples.map((x) => ((out = kept * (out + x - before)), (before = x), out));
}

function samplesOf(name) {
  const end = Math.max(...sounds[name].map((part) => part.at + part.length));
  const samples = new Float64Array(Math.ceil(end * rate));
  for (const { at, length, loud, wave } of sounds[name]) {
    const first = Math.round(at * rate);
    for (let i = 0; i < length * rate && first + i < samples.length; i++) {
      const fade = Math.min(1, i / 30, (length * rate - i) / 200); // no click at either end
      samples[first + i] += loud * wave(i / rate) * fade;
    }
  }
  const heard = onPhone(samples);
  let loudest = 0;
  for (let from = 0; from < heard.length; from += 275) {
    const part = heard.subarray(from, from + 1102);
    loudest = Math.max(loudest, Math.sqrt(part.reduce((sum, x) => sum + x * x, 0) / 1102));
  }
  const gain = (level[name] ?? 0.1) / loudest;
  return samples.map((x) => Math.tanh(x * gain));
}

function wav(samples) {
  const bytes = Buffer.alloc(44 + samples.length * 2);
  bytes.write("RIFF", 0);
  bytes.writeUInt32LE(bytes.length - 8, 4);
  bytes.write("WAVEfmt ", 8);
  for (const [value, at] of [
    [16, 16],
    [rate, 24],
    [rate * 2, 28],
  ])
    bytes.writeUInt32LE(value, at);
  for (const [value, at] of [
    [1, 20],
    [1, 22],
    [2, 32],
    [16, 34],
  ])
    bytes.writeUInt16LE(value, at);
  bytes.write("data", 36);
  bytes.writeUInt32LE(samples.length * 2, 40);
  samples.forEach((x, i) => bytes.writeInt16LE(Math.round(x * 32767), 44 + i * 2));
  return bytes;
}

/**
 * The games' tune: sixteen bars on tiptoe, eight quavers each ("-" is a rest). The melody hops on the wooden bars, a
 * soft bass walks below, and in between something rustles.
 */
const melody = `
  E5 - G5 - C6 - G5 E5   A5 - E5 - C5 - E5 -    F5 - A5 - C6 - A5 F5   G5 - D5 - B4 - D5 -
  E5 E5 - G5 - E5 C5 -   B4 - E5 - G5 - E5 -    A5 - F5 - C5 - F5 A5   G5 - - G5 B5 - D6 -
  C6 - G5 - E5 - G5 C6   A5 - C6 - E6 - C6 -    D6 - A5 - F5 - A5 D6   B5 - G5 - D5 - G5 -
  E5 - - C5 E5 - G5 -    A5 - - E5 A5 - C6 -    F5 A5 C6 A5 G5 B5 D6 - C6 - G5 - C5 - - -`;
const basses = "C A F G  C E F G  C A D G  C A F C".match(/[A-G]/g);
const fifths = { C: "G", A: "E", F: "C", G: "D", E: "B", D: "A" };
const steps = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 };
const pitchOf = (note) => 440 * 2 ** ((steps[note[0]] - 9) / 12 + Number(note[1]) - 4);
const quaver = 0.25;

const soft = (pitch, { at, loud }) => ({
  at,
  length: 0.5,
  loud,
  wave: (t) => (Math.sin(2 * Math.PI * pitch * t) + 0.4 * Math.sin(4 * Math.PI * pitch * t)) * Math.exp(-t / 0.14),
});

const tune = [
  ...melody.match(/\S+/g).flatMap((note, place) => {
    const at = place * quaver;
    if (note === "-") return [];
    return [bar(pitchOf(note), { at, loud: place % 8 ? 0.5 : 0.65, decay: 0.11 })];
  }),
  ...basses.flatMap((root, place) => {
    const at = place * 8 * quaver;
    const [low, high] = [pitchOf(`${root}3`), pitchOf(`${fifths[root]}3`)];
    return [
      soft(low, { at, loud: 0.6 }),
      soft(high, { at: at + 4 * quaver, loud: 0.45 }),
      soft(low, { at: at + 7 * quaver, loud: 0.3 }),
      ...[2, 6].map((beat) => rustle(0.07, { at: at + beat * quaver, loud: 0.5, dark: 0.8 })),
    ];
  }),
];

/** One second before the round and one after it belong to its neighbours, so any 32 seconds of the file close. */
function roundOf(parts, seconds) {
  const round = new Float64Array(seconds * rate);
  for (const { at, length, loud, wave } of parts) {
    const first = Math.round(at * rate);
    for (let i = 0; i < length * rate; i++)
      round[(first + i) % round.length] += loud * wave(i / rate) * Math.min(1, i / 30, (length * rate - i) / 200);
  }
  return Float64Array.from(
    { length: round.length + 2 * rate },
    (_, i) => round[(i + round.length - rate) % round.length],
  );
}

function mp3(samples, kilobits) {
  const loudest = samples.reduce((most, x) => Math.max(most, Math.abs(x)), 0);
  const encoder = new Mp3Encoder(1, rate, kilobits);
  const sound = encoder.encodeBuffer(Int16Array.from(samples, (x) => (x / loudest) * 26_000));
  return Buffer.concat([Buffer.from(sound), Buffer.from(encoder.flush())]);
}

const folder = new URL("../app/art/sounds/", import.meta.url);
mkdirSync(folder, { recursive: true });
for (const name of Object.keys(sounds)) writeFileSync(new URL(`${name}.wav`, folder), wav(samplesOf(name)));
writeFileSync(new URL("music.mp3", folder), mp3(roundOf(tune, 16 * 8 * quaver), 40));
