import type { PersonalExamples, PhonicsSegment, WordExportBody, WordExportRow, WordRecord } from "@velmo/protocol";
import { meaningOf } from "@velmo/rules";
import type { Queries } from "../../database/migrate.ts";
import { idsIn } from "../../http/ids.ts";
import { eachOf, wholeList } from "../../parts.ts";
import type { Learner } from "../accounts/learner.ts";
import { traditional } from "../../http/plainPages.ts";
import { entriesOf } from "../books/contents.ts";
import { readableBook } from "../books/rights.ts";
import { personalExamples } from "../words/examples.ts";
import { recordsInParts } from "../words/rows.ts";

/** The light theme's colours: paper is white. */
const [flower, leaf, lake, violet] = ["#bf3b55", "#27783f", "#057486", "#8053c1"] as const;
/** By a sound's kind: consonant, vowel, other. */
const soundColors = [lake, flower, violet];

type Colored = { text: string; color: string };

/** The words of an export with all that a layout may print, in print order. */
export async function exportRows(db: Queries, learner: Learner, request: WordExportBody): Promise<WordExportRow[]> {
  const wordIds = request.allBook ? await idsOfBook(db, learner, request) : idsIn(request.wordIds ?? "");
  const examples = await personalExamples(db, learner.id, wordIds);
  const words = recordsInParts(db, learner.id, wordIds);
  const asRead = request.inTraditional ? await traditional() : (text: string) => text;
  return wholeList(eachOf(words, (word) => exportRow(word, examples[word.id]?.preferred, request, asRead)));
}

function exportRow(
  word: WordRecord,
  preferred: PersonalExamples["preferred"] | undefined,
  request: WordExportBody,
  asRead: (chinese: string) => string,
): WordExportRow {
  const [spoken, spokenSplit] =
    request.isIpaUK === false ? [word.us || word.uk, word.usSplit] : [word.uk || word.us, word.ukSplit];
  const [letters, phonetics] =
    request.wordType === 2
      ? bySounds(word, spoken)
      : [bySyllables(word.splitWord, word.word), bySyllables(spokenSplit, spoken)];
  const [sentence] = readList<{ sentence: string; meaning: string }>(word.sentences);
  const example = preferred ?? sentence;
  return {
    letters: letters.map(({ text, color }) => ({ letter: text, color })),
    phonetics: phonetics.map(({ text, color }) => ({ phonetic: text, color })),
    translates: { translate: asRead(meaningIn(word, request.transDetailType === 1)) },
    jiyi: asRead(plain(word.jiyi)),
    enSentence: plain(example?.sentence ?? ""),
    cnSentence: asRead(plain(example?.meaning ?? "")),
  };
}

async function idsOfBook(db: Queries, learner: Learner, { bookId, userNo }: WordExportBody) {
  const book = await readableBook(db, learner, bookId, userNo);
  return [...new Set((await entriesOf(db, learner.id, book.id)).map(({ wordId }) => wordId))];
}

/** Two colours take turns, syllable by syllable; in a phrase word by word. */
function bySyllables(split: string, whole: string): Colored[] {
  const cut = whole.includes(" ") ? whole.split(/(?<= )/) : (split || whole).split("‧");
  return cut.map((text, i) => ({ text, color: i % 2 ? leaf : flower }));
}

/** Letters and sounds that belong together share their kind's colour. Where they aren't known everything is plain ink, as on the screen. */
function bySounds({ word, phonics }: WordRecord, spoken: string): [Colored[], Colored[]] {
  if (!phonics || word.includes(" ")) return [[{ text: word, color: "" }], [{ text: spoken, color: "" }]];
  const parts = readList<PhonicsSegment>(phonics);
  const letters = Array.from(word, (text, i) => ({
    text,
    color: soundColors[parts.find(({ position }) => position.includes(i))?.v ?? 0]!,
  }));
  return [letters, phoneticBySounds(parts, spoken)];
}

/** Each sound with the stress mark before it. The parts hold British sounds; a phonetic that has others stays whole. */
function phoneticBySounds(parts: PhonicsSegment[], spoken: string): Colored[] {
  const sounds = parts.map(({ sound2 }) => `(${sound2.replace(/./gu, (sign) => `[ˈˌ]?${sign}`)})`);
  const found = new RegExp(`^${sounds.join("")}$`, "u").exec(spoken);
  if (!found) return [{ text: spoken, color: lake }];
  return parts.map(({ v }, i) => ({ text: found[i + 1]!, color: soundColors[v]! })).filter(({ text }) => text);
}

function meaningIn({ trans, translation, tranMemo }: WordRecord, short: boolean) {
  const [own, brief, full] = [trans, translation, tranMemo].map((json) => readList<string>(json));
  return meaningOf({ trans: own!, translation: brief!, tranMemo: full! }, short).join("\n");
}

const readList = <T>(json: string) => (json ? (JSON.parse(json) as T[]) : []);

const plain = (marked: string) => marked.replace(/<[^>]*>/g, "").replace(/\*\*|__/g, "");
