import { readCardBooks, readCards, type CardBook } from "@velmo/content";
import type { PictureCard } from "@velmo/protocol";
import type { Queries } from "../../database/migrate.ts";
import { wordIdsBySpelling } from "../words/content.ts";

let read: ReturnType<typeof readCards> | undefined;
const categories = () => (read ??= readCards());

/** The categories of all cards; `en` is their name in calls. */
export const cardCategories = () => categories().map(({ en, name }) => ({ en, ch: name }));

/** Every picture card, in the order of the manuscript. A card has its word's number. */
export async function allCards(db: Queries): Promise<(PictureCard & { en: string })[]> {
  const ids = await wordIdsBySpelling(
    db,
    categories().flatMap(({ cards }) => cards.map(({ title }) => title)),
  );
  return categories().flatMap(({ name, cards }) =>
    cards.flatMap(({ title, meaning, picture, example, translation }) => {
      const id = ids.get(title);
      const card = { title, trans: meaning, name: title, image: `/pictures/${picture}.svg`, en: example };
      return id ? [{ id, ...card, cn: translation, cates: [name], category: JSON.stringify([name]) }] : [];
    }),
  );
}

/** Those of one category, by its English name. */
export async function cardsIn(db: Queries, category: string) {
  const chinese = categories().find(({ en }) => en === category)?.name;
  return (await allCards(db)).filter(({ cates }) => cates[0] === chinese);
}

let books: CardBook[] | undefined;
/** The card books with their cards. */
export async function cardBooks(db: Queries) {
  const cards = new Map((await allCards(db)).map((card) => [card.title, card]));
  return (books ??= readCardBooks()).map((book) => ({
    ...book,
    cards: book.cards.flatMap((title) => cards.get(title) ?? []),
  }));
}
