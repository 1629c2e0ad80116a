/** A word or a mark as a sentence's analysis has it: "don't" is "do" and "n't". */
export type WordToken = { text: string };

/** A word as it is printed. */
export type PrintedWord<Token extends WordToken = WordToken> = {
  /** With the marks that are written against it: `“Well,` */
  text: string;
  /** As it is looked up: without them, and with a plain apostrophe; "" where there are only marks. */
  word: string;
  /** Where it stands in the sentence, in UTF-16 units, `end` exclusive. */
  start: number;
  end: number;
  /** What the analysis knows of it. */
  tokens: Token[];
};

const letter = /[\p{L}\p{N}]/u;
const inside = /[\p{L}\p{N}](?:.*[\p{L}\p{N}])?/su;
/** A dash may stand between two words without any blank: `ants—and` */
const dash = /(?:[—–/…]|-{2,}|\.{2,})+(?=["'“‘([]*\p{L})/gu;
/** Belongs to the word before it, even where a careless hand has left a blank: `Do n't go !` */
const clings = /^(?:n['’]t|['’](?:s|re|ve|ll|d|m))[^\p{L}\p{N}]*$/iu;
const opens = /["'“‘([{]$/;
const keepsItsBlank = /^[-–—&+=/]/;
/** Tokens stand in the order of the sentence; what is missing from it must not lead the others astray. */
const farthest = 24;

/** Each mark stays one character, so places in the text stay true. */
export const withPlainMarks = (text: string) => text.replace(/[‘’]/g, "'").replace(/[“”]/g, '"');

function* runsIn(sentence: string): Generator<{ text: string; start: number }> {
  for (const { 0: run, index } of sentence.matchAll(/\S+/g)) {
    let from = 0;
    for (const match of run.matchAll(dash)) {
      const end = match.index + match[0].length;
      if (!letter.test(run.slice(from, match.index))) continue;
      yield { text: run.slice(from, end), start: index + from };
      from = end;
    }
    yield { text: run.slice(from), start: index + from };
  }
}

/** The sentence as it is printed, word by word: `“Well,` `I` `can’t` `go.”` Each word takes its tokens along. */
export function printedWords<Token extends WordToken>(
  sentence: string,
  tokens: readonly Token[] = [],
): PrintedWord<Token>[] {
  const words: PrintedWord<Token>[] = [];
  let waiting: { text: string; start: number } | undefined;
  for (const { text, start } of runsIn(sentence)) {
    const end = start + text.length;
    const before = words.at(-1);
    const isOpening = /^[“‘([{]+$/.test(text);
    if (before && !isOpening && (!letter.test(text) || clings.test(text))) {
      before.text += keepsItsBlank.test(text) ? ` ${text}` : text;
      before.end = end;
    } else if (letter.test(text)) {
      const marks = waiting && !opens.test(waiting.text) ? `${waiting.text} ` : (waiting?.text ?? "");
      words.push({ text: marks + text, word: "", start: waiting?.start ?? start, end, tokens: [] });
      waiting = undefined;
    } else waiting = { text: (waiting?.text ?? "") + text, start: waiting?.start ?? start };
  }
  if (waiting) words.push({ ...waiting, word: "", end: sentence.trimEnd().length, tokens: [] });
  for (const word of words) word.word = withPlainMarks(inside.exec(word.text)?.[0] ?? "");

  const written = withPlainMarks(sentence);
  let end = 0;
  let place = 0;
  for (const token of tokens) {
    const text = withPlainMarks(token.text.trim());
    const start = text ? written.indexOf(text, end) : -1;
    if (start < 0 || start > end + farthest) continue;
    end = start + text.length;
    while (words[place + 1] && words[place + 1]!.start <= start) place++;
    words[place]?.tokens.push(token);
  }
  return words;
}

/** The marks before a word, its letters, and the marks after them. */
export function cutMarks({
  text,
  word,
}: Pick<PrintedWord, "text" | "word">): [before: string, letters: string, after: string] {
  const from = word ? text.search(letter) : text.length;
  const to = from + word.length;
  return [text.slice(0, from), text.slice(from, to), text.slice(to)];
}
