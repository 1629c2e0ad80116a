/**
 * What a book's id says about it. A system book has a number, a book that a learner made begins with "zj". Her oldest
 * books have a number too, so who owns a book with a number is known to the server alone. "0" are single favourites.
 */

/** The two lists that every learner has without making them. They are read as books and stored nowhere. */
export const personalBooks = { "personal:collection": "收藏本", "personal:mistakes": "错题本" } as const;
export type PersonalBookId = keyof typeof personalBooks;

export const isPersonalBook = (bookId: string): bookId is PersonalBookId => Object.hasOwn(personalBooks, bookId);

const ownBegins = "zj";

/** A learner's book whose units are made, named and moved one by one; those of an older one are a list of tags. */
export const hasOwnUnits = (bookId: string) => bookId.startsWith(ownBegins);

/** `secret` can't be guessed: together with its owner's number the id opens a book to whoever got a share card. */
export const ownBookId = (secret: string) => ownBegins + secret;
