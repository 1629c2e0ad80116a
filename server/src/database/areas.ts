import * as accounts from "../areas/accounts/tables.ts";
import * as analytics from "../areas/analytics/tables.ts";
import * as books from "../areas/books/tables.ts";
import * as study from "../areas/study/tables.ts";
import * as words from "../areas/words/tables.ts";

/** The areas whose tables are brought up to date, each after those that it refers to. */
export const areas = ["accounts", "words", "books", "study", "analytics"];

export const tables = { ...accounts, ...words, ...books, ...study, ...analytics };
