/**
 * Measures the recogniser on test sets: letter error, whole words right as first guess and among five, misspelled words
 * that came out as a dictionary's word, and time.
 *
 * usage: npx tsx scripts/handwriting/score.ts ink.bin SET.json...   (--wrong lists the words that were misread)
 */
import { readFileSync } from "node:fs";
import { basename } from "node:path";
import { createRecogniser } from "../../app/src/platform/handwriting/recogniser.ts";

type Sample = { text: string; hand: string; strokes: [x: number, y: number, time: number][][] };

const [model, ...rest] = process.argv.slice(2);
const recognise = createRecogniser(new Uint8Array(readFileSync(model!)).buffer);
const dictionary = new Set(readFileSync("/usr/share/dict/american-english", "utf8").toLowerCase().split("\n"));
const percent = (part: number, all: number) => `${((100 * part) / all).toFixed(1)} %`;

console.log("set                    words  letter error  first right  in five  first, any case  corrected    ms");
for (const path of rest.filter((name) => name !== "--wrong")) {
  const samples = JSON.parse(readFileSync(path, "utf8")) as Sample[];
  let [errors, letters, first, five, anyCase, corrected] = [0, 0, 0, 0, 0, 0];
  const wrong: string[] = [];
  const start = performance.now();
  for (const { text, strokes } of samples) {
    const found = recognise(strokes.map((stroke) => stroke.map(([x, y]) => ({ x, y })))).map((guess) => guess.text);
    const best = found[0] ?? "";
    errors += edits(text, best);
    letters += text.length;
    if (best === text) first++;
    else wrong.push(`${text}>${best}`);
    if (found.includes(text)) five++;
    if (best.toLowerCase() === text.toLowerCase()) anyCase++;
    else if (!dictionary.has(text.toLowerCase()) && dictionary.has(best.toLowerCase())) corrected++;
  }
  const time = (performance.now() - start) / samples.length;
  console.log(
    basename(path, ".json").padEnd(20),
    String(samples.length).padStart(7),
    percent(errors, letters).padStart(13),
    percent(first, samples.length).padStart(12),
    percent(five, samples.length).padStart(8),
    percent(anyCase, samples.length).padStart(16),
    percent(corrected, samples.length).padStart(10),
    time.toFixed(1).padStart(5),
  );
  if (rest.includes("--wrong")) console.log(`  ${wrong.join(" ")}`);
}

/** The fewest letters to add, drop or change to make one word of the other. */
function edits(a: string, b: string) {
  let row = Array.from({ length: b.length + 1 }, (_, i) => i);
  for (let i = 1; i <= a.length; i++) {
    const next = [i];
    for (let j = 1; j <= b.length; j++)
      next.push(Math.min(row[j]! + 1, next[j - 1]! + 1, row[j - 1]! + (a[i - 1] === b[j - 1] ? 0 : 1)));
    row = next;
  }
  return row[b.length]!;
}
