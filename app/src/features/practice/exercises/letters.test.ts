/*
 * Checks the letter editor by typing into it: short strings of signs become edits, and the slots
 * are then read back as text. Each edit returns a new editor to go on from, together with what it
 * changed and how the answer stands.
 */
import { expect, test } from "vitest";
import {
  checkLetterSlots,
  consonantsOf,
  editLetters,
  letterGroup,
  startLetters,
  type LetterEdit,
  type LetterEditor,
} from "./letters";

const start = (text: string) => startLetters(text.split(" ").map((word) => letterGroup(word)));
/** "<" and ">" move the caret, "-" deletes, a digit taps that slot, "?" asks for a hint, anything else is a key. */
function keys(editor: LetterEditor, typed: string) {
  // Where a run begins; an empty string of keys would give just this back, without a check.
  let last = { editor, changed: false, edited: false } as ReturnType<typeof editLetters>;
  for (const key of typed) {
    const edit: LetterEdit =
      key === "<" || key === ">"
        ? { type: "move", by: key === "<" ? -1 : 1 }
        : key === "-"
          ? { type: "delete" }
          : key === "?"
            ? { type: "hint" }
            : /\d/.test(key)
              ? { type: "place", index: Number(key) }
              : { type: "letter", letter: key };
    // Each edit works on the editor that the one before it returned, so the caret and the letters
    // carry over.
    last = editLetters(last.editor, edit);
  }
  return last;
}
/**
 * An empty slot reads as "_", and groups are parted by a space. A letter too many shows as an
 * extra sign at the end of its group.
 */
const written = (editor: LetterEditor) =>
  editor.groups.map((group) => group.letters.map((slot) => slot.letter2 ?? "_").join("")).join(" ");

// In "ccak<<<-" the caret goes from 4 back to 1, and the delete takes the first c: "cak_" is left.
// In "cut<x" the x goes in before the t, which is pushed behind the last slot: "cuxt".
test.each([
  ["the word is typed", "ice cream", "icecream", "ice cream"],
  ["capitals come by themselves", "New York", "newyork", "New York"],
  ["what isn't a letter is given", "o'clock", "oclock", "o'clock"],
  ["a key pushes the letters after the caret on, within the word", "ice cream", "ie<c", "ice _____"],
  ["a tapped letter is replaced", "cat", "cu1a", "ca_"],
  ["a deleted letter closes its gap", "cake", "ccak<<<-", "cak_"],
  ["delete at the very beginning does nothing", "cat", "-", "___"],
  ["a letter behind the last slot is one too many", "cat", "at>c", "at_c"],
  ["a letter pushed off the end stays, as one too many", "cat", "cut<x", "cuxt"],
  ["a hint gives the first missing letter", "cat", "c?", "ca_"],
  ["a hint mends the first wrong letter", "cat", "cut?", "cat"],
  ["a hint takes away what is too much", "cat", "cut<x???", "cat"],
])("%s", (_, word, typed, slots) => expect(written(keys(start(word), typed).editor)).toBe(slots));

test("a full but wrong word waits for a correction before it takes letters again", () => {
  const wrong = keys(start("cat"), "cut");
  expect(wrong.check).toEqual({ complete: true, correct: false, answer: "cut", expected: "cat", wrongIndices: [1] });
  expect(keys(wrong.editor, "x").changed).toBe(false);
  // Tapping slot 1 and typing a turns "cut" into "cat". Once solved, the word takes no more
  // changes.
  const right = keys(wrong.editor, "1a");
  expect(right).toMatchObject({ edited: true, editor: { solved: true } });
  expect(keys(right.editor, "-").changed).toBe(false);
});

test("a letter too many makes the word wrong until it is taken away", () => {
  const tooLong = editLetters(start("cat"), { type: "write", text: "catt" });
  expect(tooLong.check).toMatchObject({ correct: false, answer: "catt", wrongIndices: [3] });
  expect(keys(tooLong.editor, "-").editor.solved).toBe(true);
});

test("handwriting after a wrong answer starts the word anew; other signs are refused", () => {
  const wrong = keys(start("cat"), "cut").editor;
  // One sign that isn't a letter refuses the whole text, not just that sign.
  expect(editLetters(wrong, { type: "write", text: "c4t" }).changed).toBe(false);
  expect(editLetters(wrong, { type: "write", text: "cat" }).editor.solved).toBe(true);
  const begun = keys(start("cat"), "ca").editor;
  // Written text takes the place of the "ca" already there; it isn't added behind it.
  expect(editLetters(begun, { type: "write", text: "cat" }).editor.solved).toBe(true);
});

test("words that are given are neither asked nor typed into", () => {
  // Only "does" is asked; the other two words are shown. The answer still holds the whole
  // sentence, but the consonants come from "does" alone.
  const sentence = ["She", "does", "like"].map((word) => letterGroup(word, { isShow: word !== "does" }));
  const solved = keys(startLetters(sentence), "does");
  expect(solved.check).toMatchObject({ correct: true, answer: "She does like" });
  expect(consonantsOf(sentence)).toEqual(["d", "s"]);
  // Typing has left these first groups as they were, so "does" is still empty in them.
  expect(checkLetterSlots(sentence).complete).toBe(false);
});
