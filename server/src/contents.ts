import { prepareContent, versionBuilt, type ContentOf, type Kind } from "@velmo/content";
import type { Database, Queries } from "./database/migrate.ts";
import { loadBooks } from "./areas/books/load.ts";
import { loadChapters } from "./areas/chapters/load.ts";
import { loadProgrammes } from "./areas/media/load.ts";
import { loadArticles } from "./areas/reading/load.ts";
import { loadSentenceBooks, loadUnitSentences } from "./areas/sentences/load.ts";
import { loadStories } from "./areas/stories/load.ts";
import { holds, loadWords, takeOver } from "./areas/words/content.ts";

/** The tutor reads the questions on the texts by himself; all other kinds go into the database. */
type Stored = Exclude<Kind, "asked">;
type Load<K extends Stored> = [edition: number, into: (turn: Queries, content: ContentOf<K>) => Promise<unknown>];

/**
 * What the database makes of each kind of content, after those on which it stands. Raise the edition when it makes
 * something else of the same content.
 */
const loads: { [K in Stored]: Load<K> } = {
  words: [
    4,
    async (turn, content) => {
      await loadWords(turn, content);
      await loadBooks(turn, content);
      await loadUnitSentences(turn, content);
    },
  ],
  sentenceBooks: [1, loadSentenceBooks],
  articles: [4, loadArticles],
  chapters: [2, loadChapters],
  programmes: [4, loadProgrammes],
  stories: [3, loadStories],
};
const stored = Object.keys(loads) as Stored[];

const isTakenOver = (db: Database, kind: Stored) => holds(db, kind, `${versionBuilt(kind)} ${loads[kind][0]}`);
export const areWordsTakenOver = (db: Database) => isTakenOver(db, "words");

export async function areContentsTakenOver(db: Database) {
  for (const kind of stored) if (!(await isTakenOver(db, kind))) return false;
  return true;
}

async function takeOneOver<K extends Stored>(db: Database, kind: K) {
  const [edition, into]: Load<K> = loads[kind];
  const { version, read } = await prepareContent(kind);
  await takeOver(db, kind, `${version} ${edition}`, (turn) => into(turn, read()));
}

/** Brings the database up to the content: only the kinds that have changed are read. */
export async function takeOverContents(db: Database) {
  for (const kind of stored) await takeOneOver(db, kind);
}
