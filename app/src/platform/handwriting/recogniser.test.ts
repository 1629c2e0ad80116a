/*
 * Runs the recogniser with its real model over recorded handwriting. One recogniser, built before
 * the tests start, serves them all; accuracy is judged by shares of the samples, so single
 * misreadings are allowed.
 */
import { expect, test } from "vitest";
import model from "./ink.bin?url&inline";
import { createRecogniser } from "./recogniser";
import samples from "./written.json";

type Written = { text: string; strokes: [x: number, y: number][][] };
const written = samples as Written[];
const recognise = createRecogniser(await (await fetch(model)).arrayBuffer());
const read = ({ strokes }: Written) => recognise(strokes.map((stroke) => stroke.map(([x, y]) => ({ x, y }))));
const share = (list: Written[], isSo: (one: Written) => boolean) => list.filter(isSo).length / list.length;

test("words in twenty hands are read, and misspelled ones come out as they were written", () => {
  const isFirst = (one: Written) => read(one)[0]!.text.toLowerCase() === one.text.toLowerCase();
  expect(share(written, isFirst)).toBeGreaterThan(0.85);
  // Here capitals count, but any of the five guesses will do.
  expect(share(written, (one) => read(one).some(({ text }) => text === one.text))).toBeGreaterThan(0.9);
  // Relies on the order of the samples: the misspelled ones stand first. Of ten, eight must be
  // right, since 7 / 10 is not above 0.7.
  const misspelled = written.slice(0, 10);
  expect(share(misspelled, isFirst)).toBeGreaterThan(0.7);
});

test("size, place and a second line don't matter", () => {
  const [, , one, other] = written.filter(({ text }) => /^[a-z]{4,6}$/.test(text)) as [
    Written,
    Written,
    Written,
    Written,
  ];
  const moved = (strokes: Written["strokes"], scale: number, down: number) =>
    strokes.map((stroke) => stroke.map(([x, y]) => ({ x: x * scale + 7, y: y * scale + down })));
  expect(recognise(moved(one.strokes, 3, 0))[0]!.text).toBe(read(one)[0]!.text);
  const lines = recognise([...moved(one.strokes, 1, 0), ...moved(other.strokes, 1, 250)]);
  // Lines are joined without a space, and the best guess of each makes the best whole, because
  // scores are multiplied.
  expect(lines[0]!.text).toBe(read(one)[0]!.text + read(other)[0]!.text);
});

test("nothing written is nothing read, and another file is no model", () => {
  expect(recognise([])).toEqual([]);
  // Long enough to have a header, so it is the first four bytes that give it away.
  expect(() => createRecogniser(new TextEncoder().encode("<!doctype html>").buffer)).toThrow("no handwriting model");
});
