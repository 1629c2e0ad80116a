import type { Content, ContentBook } from "@velmo/content";
import type { Queries } from "../../database/migrate.ts";
import type { House } from "../../testHouse.ts";
import { loadBooks } from "./load.ts";

export type Someone = Awaited<ReturnType<House["learner"]>>;

/** Two small system books: book 1 by category, book 2 on a level that has none. */
export const smallBooks: ContentBook[] = [
  {
    ...system(1, "我身边的小世界", "小学", "看图学词"),
    units: [unit("Unit 1", "apple banana"), unit("Unit 2", "pear grape lemon")],
  },
  { ...system(2, "日常对话", "生活", ""), units: [unit("Unit 1", "hello name")] },
];

function system(id: number, name: string, level: string, category: string) {
  return { id, name, level, category, about: "", cover: "" };
}

export function unit(name: string, words: string) {
  return { name, words: words.split(" "), passage: null, lesson: null };
}

export async function loadSmallBooks(db: Queries, books = smallBooks) {
  const levels = [
    { name: "小学", categories: ["看图学词"] },
    { name: "生活", categories: [] },
  ];
  await loadBooks(db, { books, levels } as unknown as Content);
}

/** An own book with its words in units, made the way the app makes it. */
export async function ownBook(learner: Someone, contents: Record<string, string>, bookName = "我的词书") {
  const { bookId } = await learner.ask("/kq/seed/word/book/units/v2/create-book", {
    requestId: `book-${Math.random()}`,
    bookName,
    kind: "word",
  });
  const units: { id: number; name: string }[] = [];
  for (const [name, words] of Object.entries(contents)) {
    const { selectedUnitId } = await learner.ask("/kq/seed/word/book/units/v2/manage", {
      bookId,
      kind: "word",
      action: "create",
      name,
    });
    units.push({ id: selectedUnitId!, name });
    const word = words.split(" ").join("|");
    if (word)
      await learner.ask("/kq/seed/word/book/units/v2/contents", {
        operation: "importWords",
        bookId,
        tagId: selectedUnitId!,
        word,
      });
  }
  return { bookId, units };
}

export async function wordsIn(learner: Someone, bookId: string, tagId: number) {
  const { list } = await learner.ask("/kq/seed/word/book/tags/v3", { bookId, tagId });
  return list.map(({ word }) => word).join(" ");
}
