import { getArticle } from "../../core/calls/reading";
import { getUserWordsByIdsV2 } from "../../core/calls/study";
import { links } from "../../core/links";

/** How an article uses a word: the sentence in which it explains it. */
export type WordUse = { meaningZh: string; english: string; chinese: string; address: string };

/** The words that an article teaches, in its order, with the marks of this learner. */
export function articleWords(articleUid: string) {
  let uses = new Map<number, WordUse>();
  let text = "";
  async function load() {
    const { article, paragraphs } = await getArticle({ articleUid });
    const lines = paragraphs.flatMap(({ sentences }) => sentences);
    text = lines.map(({ english }) => english).join(" ");
    uses = new Map(
      lines.flatMap(({ english, chinese, sentenceUid, keyWords }) => {
        const address = links.articleText({ articleUid, bodyVersion: article.bodyVersion, sentenceUid });
        return keyWords
          .filter(({ id }) => id)
          .map(({ id, meaningZh }) => [id, { meaningZh, english, chinese, address }] as const);
      }),
    );
    return uses.size ? getUserWordsByIdsV2({ wordIds: [...uses.keys()].join("|") }) : { list: [] };
  }
  return { load, useOf: (wordId: number) => uses.get(wordId), text: () => text };
}
