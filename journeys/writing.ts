/*
 * Turns a word into pen strokes and plays them with the mouse on an element of the page. Letters
 * are looked up in a table of polylines and set side by side in letter units; the whole word is
 * then scaled and moved into the element's box. Each stroke becomes one press, drag and release.
 */
import type { Locator, Page } from "@playwright/test";

/**
 * How a finger goes through each letter: x to the right, y up, the line of writing at 0, small letters 1 high. "|" is
 * where it leaves the paper.
 */
const shapes: Record<string, string> = {
  a: ".8 .85,.5 1,.15 .75,.08 .35,.3 .02,.6 .2,.82 .75,.82 .9,.82 .3,.95 0",
  b: ".1 2,.1 1,.1 0,.1 .5,.35 .95,.7 .85,.8 .45,.6 .05,.3 0,.1 .2",
  c: ".8 .8,.5 1,.15 .75,.08 .4,.25 .05,.55 0,.82 .2",
  d: ".8 .85,.5 1,.15 .75,.08 .35,.3 .02,.6 .15,.8 .6,.82 2,.82 1,.84 .1,.95 0",
  e: ".12 .5,.5 .55,.78 .65,.7 .92,.45 1,.15 .8,.08 .4,.25 .05,.55 0,.82 .18",
  f: ".75 1.8,.55 2,.35 1.8,.3 1,.3 0|.02 1,.65 1.02",
  g: ".8 .85,.5 1,.15 .78,.1 .4,.3 .08,.6 .2,.8 .8,.82 .2,.8 -.6,.5 -.95,.15 -.75",
  h: ".1 2,.1 1,.1 0,.1 .5,.35 .92,.6 .95,.75 .7,.77 0",
  i: ".1 1,.1 .4,.14 0|.1 1.45,.12 1.4",
  j: ".3 1,.3 0,.28 -.6,.05 -.9,-.15 -.75|.3 1.45,.32 1.4",
  k: ".1 2,.1 1,.1 0|.7 1,.15 .45,.35 .5,.75 0",
  l: ".1 2,.1 1,.1 .1,.2 0",
  m: ".08 1,.08 0,.1 .6,.3 .95,.5 .85,.52 0,.54 .6,.75 .95,.95 .85,.98 0",
  n: ".08 1,.08 0,.1 .55,.35 .95,.62 .9,.72 .6,.74 0",
  o: ".5 1,.2 .85,.08 .45,.25 .05,.55 0,.82 .3,.8 .75,.5 1",
  p: ".1 1,.1 0,.1 -1,.1 0,.12 .6,.35 .95,.7 .85,.8 .45,.6 .05,.3 0,.12 .2",
  q: ".8 .85,.5 1,.15 .75,.08 .35,.3 .02,.6 .15,.8 .75,.82 0,.82 -.95,1 -.75",
  r: ".1 1,.1 .5,.1 0,.1 .5,.3 .9,.6 .95",
  s: ".7 .85,.42 1,.15 .8,.25 .58,.6 .42,.72 .2,.45 0,.1 .12",
  t: ".35 1.6,.35 .8,.38 .15,.55 0,.75 .1|.05 1,.7 1",
  u: ".08 1,.08 .4,.25 .02,.55 .08,.75 .5,.76 1,.76 .4,.85 0",
  v: ".05 1,.38 0,.72 1",
  w: ".05 1,.28 0,.52 .85,.76 0,1 1",
  x: ".08 1,.72 0|.7 1,.05 0",
  y: ".08 1,.12 .5,.35 .2,.65 .4,.75 1,.74 0,.6 -.7,.25 -.9,.05 -.7",
  z: ".08 1,.7 1,.08 0,.75 0",
};

type Point = [x: number, y: number];

/**
 * Only the letters a to z have a shape: a capital, a space or a hyphen throws here, before the
 * mouse has moved.
 */
function strokesOf(word: string): Point[][] {
  let start = 0;
  return [...word].flatMap((letter) => {
    const strokes = shapes[letter]!.split("|").map((stroke) =>
      stroke.split(",").map((point) => point.split(" ").map(Number) as Point),
    );
    const from = start;
    // The widest x over all strokes of the letter, plus a gap: after "a" (0.95) the next letter
    // starts at 1.25.
    start += Math.max(...strokes.flat().map(([x]) => x)) + 0.3;
    return strokes.map((stroke) => stroke.map(([x, y]): Point => [x + from, y]));
  });
}

/** Writes a word on the paper as a finger does, in one size and on one line. */
export async function writeByHand(page: Page, paper: Locator, word: string) {
  const strokes = strokesOf(word);
  // The box is null for a hidden element, and it is measured without scrolling, so the paper must
  // already be in view.
  const box = (await paper.boundingBox())!;
  const width = Math.max(...strokes.flat().map(([x]) => x));
  // The smaller scale wins, so both directions fit. At height / 3.2 a tall letter (2) takes 0.625
  // of the height above the line, where 0.68 is free, and a tail (0.95) about 0.3 below, where
  // 0.32 is.
  const size = Math.min((box.width - 30) / width, box.height / 3.2);
  const left = box.x + (box.width - width * size) / 2;
  const line = box.y + box.height * 0.68;
  // Screen y grows downwards, hence the minus.
  const at = ([x, y]: Point): Point => [left + x * size, line - y * size];
  for (const stroke of strokes) {
    // Goes to the start before pressing, or a line would join this stroke to the last one.
    await page.mouse.move(...at(stroke[0]!));
    await page.mouse.down();
    for (const point of stroke.slice(1)) await page.mouse.move(...at(point), { steps: 4 });
    await page.mouse.up();
  }
}
