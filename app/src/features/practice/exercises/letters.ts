/** One character of the answer. `letter2` is what stands there now. */
export type LetterSlot = {
  letter: string;
  letter2?: string;
  letterBig: boolean;
  /** Given: everything that isn't a letter. */
  isShow: boolean;
  /** A letter more than the word has. */
  extra?: boolean;
};
export type LetterSlotGroup = {
  name: string;
  /** What a tap looks up. */
  word: string;
  /** Printed, not asked. */
  isShow: boolean;
  letters: LetterSlot[];
  /** Written against the word before it. */
  merge?: boolean;
};

const isLetter = (character: string) => /^[a-z]$/i.test(character);
const isAsked = (slot: LetterSlot) => Boolean(slot.extra) || isLetter(slot.letter);
const asked = (group: LetterSlotGroup) => (group.isShow ? [] : group.letters.filter(isAsked));
const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
const inCaseOf = (slot: LetterSlot, letter: string) => (slot.letterBig ? letter.toUpperCase() : letter.toLowerCase());

export function letterGroup(name: string, more: Partial<LetterSlotGroup> = {}): LetterSlotGroup {
  const letters = [...name].map((letter) => ({
    letter,
    letter2: isLetter(letter) ? undefined : letter,
    letterBig: /[A-Z]/.test(letter),
    isShow: !isLetter(letter),
  }));
  return { name, word: name, isShow: false, letters, ...more };
}

/** The slots that can be typed into, in order. Caret and selection count along this line. */
export const askedSlots = (groups: readonly LetterSlotGroup[]) => groups.flatMap(asked);

export type LetterSlotCheck = {
  complete: boolean;
  correct: boolean;
  answer: string;
  expected: string;
  /** Places in `expected`; letters too many count at the place where they push in. */
  wrongIndices: number[];
};

export const isWrongLetter = (slot: LetterSlot) =>
  Boolean(slot.letter2) && (Boolean(slot.extra) || !same(slot.letter2!, slot.letter));

export function checkLetterSlots(groups: readonly LetterSlotGroup[]): LetterSlotCheck {
  const answer = groups
    .map((group) =>
      group.letters.map((slot) => (!group.isShow && isAsked(slot) ? (slot.letter2 ?? "") : slot.letter)).join(""),
    )
    .join(" ");
  const expected = groups.map((group) => group.letters.map((slot) => slot.letter).join("")).join(" ");
  const wrongIndices: number[] = [];
  let at = 0;
  for (const group of groups) {
    for (const slot of group.letters) {
      if (!group.isShow && isAsked(slot) && isWrongLetter(slot)) wrongIndices.push(at);
      at += slot.letter.length;
    }
    at++;
  }
  const complete = askedSlots(groups).every((slot) => slot.letter2);
  return { complete, correct: complete && !wrongIndices.length, answer, expected, wrongIndices };
}

export type LetterEditor = {
  groups: LetterSlotGroup[];
  caret: number;
  /** A tapped letter: the next key replaces it. */
  selected?: number;
  /** Full and wrong: wrong letters are marked, and typing waits until one is taken away. */
  marked: boolean;
  solved: boolean;
};
export type LetterEdit =
  | { type: "letter"; letter: string }
  | { type: "delete" }
  | { type: "move"; by: 1 | -1 }
  | { type: "place"; index: number }
  /** A handwritten piece; the whole word, or one after a wrong answer, begins anew. */
  | { type: "write"; text: string }
  | { type: "hint" };

export type LetterEditResult = {
  editor: LetterEditor;
  /** Slots have changed. */
  changed: boolean;
  /** A letter that stood already has changed. */
  edited: boolean;
  /** There when every slot was full after the change. */
  check?: LetterSlotCheck;
};

export const startLetters = (groups: LetterSlotGroup[]): LetterEditor => ({
  groups,
  caret: 0,
  marked: false,
  solved: false,
});

export function editLetters(before: LetterEditor, edit: LetterEdit): LetterEditResult {
  const unchanged = { editor: before, changed: false, edited: false };
  if (before.solved || (before.marked && edit.type === "letter")) return unchanged;

  // A copy to write into; everything below changes this one only.
  const groups = before.groups.map((group) => ({ ...group, letters: group.letters.map((slot) => ({ ...slot })) }));
  const slots = askedSlots(groups);
  const at = before.selected ?? before.caret;
  const settle = (caret: number, edited: boolean): LetterEditResult => {
    const check = checkLetterSlots(groups);
    const editor = {
      groups,
      caret: Math.min(caret, askedSlots(groups).length),
      marked: check.complete && !check.correct,
      solved: check.correct,
    };
    return { editor, changed: true, edited, ...(check.complete && { check }) };
  };

  switch (edit.type) {
    case "move":
      return {
        ...unchanged,
        editor: {
          ...before,
          marked: false,
          selected: undefined,
          caret: Math.max(0, Math.min(slots.length, before.caret + edit.by)),
        },
      };
    case "place":
      return {
        ...unchanged,
        editor: {
          ...before,
          marked: false,
          caret: edit.index,
          selected: slots[edit.index]?.letter2 ? edit.index : undefined,
        },
      };
    case "delete": {
      const target = before.selected ?? before.caret - 1;
      const slot = slots[target];
      if (!slot) return { ...unchanged, editor: { ...before, marked: false } };
      const edited = Boolean(slot.letter2);
      const group = groupOf(groups, slot);
      const rest = asked(group).slice(asked(group).indexOf(slot));
      putLetters(rest, [...rest.slice(1).map((next) => next.letter2), undefined]);
      group.letters = group.letters.filter((cell) => !cell.extra || cell.letter2);
      return settle(target, edited);
    }
    case "letter": {
      const slot = slots[at] ?? addExtra(groups);
      const old = slot.letter2;
      if (old && before.selected === undefined) makeRoom(groupOf(groups, slot), slot);
      slot.letter2 = inCaseOf(slot, edit.letter);
      return settle(at + 1, Boolean(old));
    }
    case "write": {
      const asked = slots.map(({ letter }) => letter).join("");
      const isWhole = edit.text.toLowerCase() === asked.toLowerCase();
      const written = fillLetterSlots(groups, edit.text, at, before.marked || isWhole);
      return written ? settle(written.cursor, written.edited) : unchanged;
    }
    case "hint": {
      const index = slots.findIndex((slot) => !slot.extra && slot.letter2 !== slot.letter);
      if (index >= 0) slots[index]!.letter2 = slots[index]!.letter;
      else for (const group of groups) group.letters = group.letters.filter((slot) => !slot.extra);
      const result = settle(index < 0 ? slots.length : index + 1, true);
      // Help is no answer: what is still wrong gets no mark, only a finished word is judged.
      return result.editor.solved
        ? result
        : { ...result, editor: { ...result.editor, marked: false }, check: undefined };
    }
  }
}

const groupOf = (groups: LetterSlotGroup[], slot: LetterSlot) => groups.find((group) => group.letters.includes(slot))!;

function putLetters(slots: LetterSlot[], letters: (string | undefined)[]) {
  slots.forEach((slot, index) => (slot.letter2 = letters[index] && inCaseOf(slot, letters[index])));
}

function addExtra(groups: LetterSlotGroup[], group = groups.findLast((one) => !one.isShow)!) {
  group.letters.push({ letter: "", letterBig: false, isShow: false, extra: true });
  return group.letters.at(-1)!;
}

/** Moves the letters from here on to the right, up to the first empty slot of the word, or one beyond it. */
function makeRoom(group: LetterSlotGroup, slot: LetterSlot) {
  const line = asked(group);
  const from = line.indexOf(slot);
  const gap = line.findIndex((cell, index) => index > from && !cell.letter2);
  const moved = gap < 0 ? [...line.slice(from), addExtra([group], group)] : line.slice(from, gap + 1);
  putLetters(
    moved,
    moved.map((_, index) => moved[index - 1]?.letter2),
  );
}

/** Writes a handwritten text into the slots of `groups`; nothing when it isn't made of letters. */
export function fillLetterSlots(groups: LetterSlotGroup[], text: string, cursor?: number, replaceAll = false) {
  if (!/^[a-z]+$/i.test(text) || !askedSlots(groups).length) return;
  let edited = replaceAll && askedSlots(groups).some((slot) => slot.letter2);
  if (replaceAll) {
    for (const group of groups) if (!group.isShow) group.letters = group.letters.filter((slot) => !slot.extra);
    for (const slot of askedSlots(groups)) slot.letter2 = undefined;
  }
  const slots = askedSlots(groups);
  const firstEmpty = slots.findIndex((slot) => !slot.letter2);
  const start = replaceAll ? 0 : (cursor ?? (firstEmpty < 0 ? slots.length : firstEmpty));
  [...text].forEach((letter, index) => {
    const slot = slots[start + index] ?? addExtra(groups);
    edited ||= Boolean(slot.letter2);
    slot.letter2 = inCaseOf(slot, letter);
  });
  return { cursor: start + text.length, edited };
}

/** What a hand would have to write now for the rest to be right; after a wrong answer, everything. */
export const expectedText = ({ groups, caret, selected, marked }: LetterEditor) =>
  askedSlots(groups)
    .filter((slot) => !slot.extra)
    .slice(marked ? 0 : (selected ?? caret))
    .map((slot) => slot.letter)
    .join("");

/** The consonants that the asked words need, each once, in the order in which they come. */
export const consonantsOf = (groups: readonly LetterSlotGroup[]) => [
  ...new Set(
    askedSlots(groups)
      .map((slot) => slot.letter.toLowerCase())
      .filter((letter) => letter && !"aeiou".includes(letter)),
  ),
];
