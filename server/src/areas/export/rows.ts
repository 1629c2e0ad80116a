import type { PhonicsSegment, WordExportBody, WordExportRow, WordRecord } from "@velmo/protocol";
import type { Queries } from "../../database/migrate.ts";
import { idsIn } from "../../http/ids.ts";
import type { Learner } from "../../http/server.ts";
import { entriesOf } from "../books/contents.ts";
import { readableBook } from "../books/rights.ts";
import { personalExamples } from "../words/examples.ts";
import { wordRecords } from "../words/rows.ts";

/** The light theme's colours: paper is white. */
const [flower, leaf, lake, violet] = ["#bf3b55", "#27783f", "#057486", "#8053c1"] as const;
/** By a sound's kind: consonant, vowel, other. */
const soundColors = [lake, flower, violet];

type Colored = { text: string; color: string };

/** The words of an export with all that a layout may print, in print order. */
export async function exportRows(db: Queries, learner: Learner, request: WordExportBody): Promise<WordExportRow[]> {
  const wordIds = request.allBook ? await idsOfBook(db, learner, request) : idsIn(request.wordIds ?? "");
  const examples = await personalExamples(db, learner.id, wordIds);
  return (await wordRecords(db, learner.id, wordIds)).map((word) => {
    const [letters, phonetics] = request.wordType === 2 && !word.word.includes(" ") && word.phonics ? bySounds(word) : bySyllables(word);
    const [sentence] = readList<{ sentence: string; meaning: string }>(word.sentences);
    const example = examples[word.id]?.preferred ?? sentence;
    return {
      letters: letters.map(({ text, color }) => ({ letter: text, color })),
      phonetics: phonetics.map(({ text, color }) => ({ phonetic: text, color })),
      translates: { translate: meaningOf(word, request.transDetailType === 1) },
      jiyi: plain(word.jiyi),
      enSentence: plain(example?.sentence ?? ""),
      cnSentence: plain(example?.meaning ?? ""),
    };
  });
}

async function idsOfBook(db: Queries, learner: Learner, { bookId, userNo }: WordExportBody) {
  const book = await readableBook(db, learner, bookId, userNo);
  return [...new Set((await entriesOf(db, learner.id, book.id)).map(({ wordId }) => wordId))];
}

/** Two colours take turns, syllable by syllable; in a phrase word by word. */
function bySyllables({ word, uk, splitWord, ukSplit }: WordRecord): [Colored[], Colored[]] {
  const parts = (split: string, whole: string) => {
    const cut = whole.includes(" ") ? whole.split(/(?<= )/) : (split || whole).split("‧");
    return cut.map((text, i) => ({ text, color: i % 2 ? leaf : flower }));
  };
  return [parts(splitWord, word), parts(ukSplit, uk)];
}

/** Letters and sounds that belong together share their kind's colour. */
function bySounds({ word, phonics }: WordRecord): [Colored[], Colored[]] {
  const parts = readList<PhonicsSegment>(phonics);
  const letters = Array.from(word, (text, i) => ({ text, color: soundColors[parts.find(({ position }) => position.includes(i))?.v ?? 0]! }));
  return [letters, parts.filter(({ sound2 }) => sound2.trim()).map(({ sound2, v }) => ({ text: sound2, color: soundColors[v]! }))];
}

function meaningOf({ trans, translation, tranMemo }: WordRecord, short: boolean) {
  const own = readList<string>(trans);
  const brief = short ? readList<string>(translation) : [];
  return [own, brief, readList<string>(tranMemo)].find((lines) => lines.length)?.join("\n") ?? "";
}

const readList = <T>(json: string) => (json ? (JSON.parse(json) as T[]) : []);

const plain = (marked: string) => marked.replace(/<[^>]*>/g, "").replace(/\*\*|__/g, "");
