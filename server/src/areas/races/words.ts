/*
 * Offers a host the books and units to choose from, and draws the words of a race from that
 * choice. Units go out as names and come back as names, so `drawWords` has to resolve them to ids
 * again before it collects entries. It then thins the words, gives each a short meaning, and
 * leaves the order to `inStages` and the finished questions to `asQuestions`.
 */
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import type { Learner } from "../accounts/learner.ts";
import { entriesOf, unitsOf } from "../books/contents.ts";
import { readableBook } from "../books/rights.ts";
import { ownBooks, takenBooks } from "../books/shelf.ts";
import { asTarget, likeWords, ownMeaning, asOption } from "../words/question.ts";
import { wordRecords } from "../words/rows.ts";
import type { WordRecord } from "@velmo/protocol";
import { asQuestions, inStages, type Candidate } from "./questions.ts";

const fewest = 2;
/** More than anybody races through, from all over a long book. */
const mostCandidates = 300;

export async function raceBooks(db: Queries, learner: Learner) {
  const taken = await takenBooks(db, learner.id);
  const own = await ownBooks(db, learner.id, "word");
  // Keyed by id, so a book that is both taken and her own is listed once. Books with fewer than
  // two words are left out, as `drawWords` would refuse them.
  const names = new Map(
    [...taken, ...own].filter(({ wordCount }) => wordCount >= fewest).map((book) => [String(book.id), book.bookName]),
  );
  return [...names].map(([id, name]) => ({ id, name }));
}

export async function raceUnits(db: Queries, learner: Learner, bookId: string) {
  const book = await readableBook(db, learner, bookId);
  // Units of the same name appear once. `drawWords` selects by name, so choosing that one takes in
  // all of them.
  return [...new Set((await unitsOf(db, book.id)).map(({ name }) => name))];
}

type Wish = { bookId: string; units: string[]; wordLimit: number; game: "match" | "monster" };

/** Draws the words of a race from the units that its host has chosen, with the meanings that her book gives them. */
export async function drawWords(db: Queries, learner: Learner, { bookId, units, wordLimit, game }: Wish) {
  const book = await readableBook(db, learner, bookId);
  // A name that the book does not have is dropped silently; if none matches, no words are left.
  const chosen = new Set((await unitsOf(db, book.id)).filter(({ name }) => units.includes(name)).map(({ id }) => id));
  const entries = (await entriesOf(db, learner.id, book.id)).filter(({ unitId }) => chosen.has(unitId));
  const ids = [...new Set(entries.map(({ wordId }) => wordId))];
  // Spreads the picks evenly over the book instead of cutting off its end. With 750 ids the step
  // is 2.5, giving places 0, 2, 5, 7 and so on up to 747; with 300 or fewer the step is 1 and all
  // are taken.
  const step = Math.max(1, ids.length / mostCandidates);
  const some = Array.from({ length: Math.min(ids.length, mostCandidates) }, (_, at) => ids[Math.floor(at * step)]!);
  const records = await wordRecords(db, learner.id, some);
  // A meaning can shrink to nothing, for instance when all of it stands in brackets, and such a
  // word could not be matched or asked.
  const candidates = records.map(asCandidate).filter(({ text }) => text);
  const order = inStages(candidates, wordLimit);
  if (order.length < fewest) throw new Refusal("这些单元的单词太少，换几个单元试试");
  // A monster race with fewer than 12 candidates borrows further words for its wrong meanings.
  // They go into `all` but not into `order`, so they do not add to the words of the race.
  const others = game === "monster" && candidates.length < 12 ? await likeWords(db, records[0]!) : [];
  const all = [...candidates, ...others.map((option) => ({ option, text: shortened(option.meaning) }))];
  return asQuestions(order, all, game === "monster");
}

/** "n. 灯笼；提灯；（旧时的）灯" is too long for a card. */
export const shortened = (meaning: string) =>
  meaning
    .replace(/^([a-z]+\.\s*(&\s*)?)+/, "")
    .replace(/（[^）]*）|\([^)]*\)/g, "")
    .split(/[；;]/)
    .map((part) => part.trim())
    .filter(Boolean)
    .slice(0, 2)
    .join("；");

/**
 * Her own first meaning goes before the general one, which is used only if she has none. "n.
 * 灯笼；提灯；（旧时的）灯" comes out as "灯笼；提灯": the word class and the brackets go, then the first two parts
 * stay.
 */
const asCandidate = (record: WordRecord): Candidate => ({
  option: asTarget(record),
  text: shortened(ownMeaning(record)[0] ?? asOption(record).meaning),
});
