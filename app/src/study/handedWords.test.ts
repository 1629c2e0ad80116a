import { beforeEach, expect, test } from "vitest";
import { handedWords, handOverWords } from "./handedWords";
import { testBrowser } from "../core/testBrowser";

beforeEach(() => void testBrowser(() => null));

const list = (length: number, from = 1) => Array.from({ length }, (_, at) => from + at);

test.each([3, 5000])("a list of %i words arrives as it was sent, in an address that no browser cuts", (length) => {
  const sent = list(length).reverse();
  const query = handOverWords(sent);
  expect(JSON.stringify(query).length).toBeLessThan(1000);
  expect(handedWords(query)).toEqual(sent);
});

test.each([
  ["an old link with a bar too many", { wordIds: "|7|3|" }, [7, 3]],
  ["a word named twice", { wordIds: "7|3|7" }, [7, 3]],
  ["a list that has gone", { wordsKey: "1" }, []],
  ["no list at all", {}, []],
])("%s", (_, query, ids) => expect(handedWords(query)).toEqual(ids));
