/*
 * Turns an article into a map from word id to the use the article makes of it. `load` fills the
 * map, the text and the title together, then fetches the learner's rows for the same ids. Until it
 * has finished, `useOf` finds nothing and `text` and `from` give empty strings.
 */
import { printedWords } from "@velmo/rules";
import { getArticle } from "../../core/calls/reading";
import { getUserWordsByIdsV2 } from "../../core/calls/study";
import { links } from "../../core/links";
import { getPosTagName } from "../../study/grammarLabels";

/** How an article uses a word: the sentence in which it explains it. */
export type WordUse = { kind: string; meaningZh: string; english: string; chinese: string; address: string };

/** The words that an article teaches, in its order, with the marks of this learner. */
export function articleWords(articleUid: string) {
  // An id that comes up in several sentences keeps its first place, but the use from its last
  // sentence.
  let uses = new Map<number, WordUse>();
  let text = "";
  let title = "";
  async function load() {
    const { article, paragraphs } = await getArticle({ articleUid });
    const lines = paragraphs.flatMap(({ sentences }) => sentences);
    title = article.titleEn;
    text = lines.map(({ english }) => english).join(" ");
    uses = new Map(
      lines.flatMap(({ english, chinese, sentenceUid, keyWords, tokens }) => {
        const address = links.articleText({ articleUid, bodyVersion: article.bodyVersion, sentenceUid });
        const printed = printedWords(english, tokens);
        return keyWords
          .filter(({ id }) => id)
          .map(({ id, meaningZh, spans: [first] }) => {
            // The printed word that encloses the whole first span: a span 4–7 lies in a word 4–8.
            // Without spans nothing is found.
            const word = printed.find(({ start, end }) => first && start <= first.start && first.end <= end);
            // The first token with a Latin letter stands for the word, so punctuation in front
            // isn't taken for it.
            const { pos = "", dep } = word?.tokens.find((token) => /[a-z]/i.test(token.text)) ?? {};
            return [id, { kind: getPosTagName(pos, dep), meaningZh, english, chinese, address }] as const;
          });
      }),
    );
    return uses.size ? getUserWordsByIdsV2({ wordIds: [...uses.keys()].join("|") }) : { list: [] };
  }
  return { load, useOf: (wordId: number) => uses.get(wordId), text: () => text, from: () => title };
}
