import type { Manuscript, WordRecord } from "./manuscript.ts";

/** How many of each kind a page shows. */
const most = { root: 4, group: 5, topic: 4 };

type Relation = [word: string, why: string, meaning?: string];

/**
 * Finds the words that belong to a taught one, each with what it means and what joins them: a root, a group such as fruit,
 * a topic. Its family, synonyms and opposites have places of their own.
 */
export function openRelations(
  records: Map<string, WordRecord>,
  roots: Map<string, string>,
  { depth, groups, dictionary }: Pick<Manuscript, "depth" | "groups" | "dictionary">,
) {
  const meaningOf = (word: string) => records.get(word)?.short ?? dictionary.get(word)?.[0]?.meanings[0];
  const byRoot = gathered([...roots].map(([word, root]) => [root, word] as const));
  // That scissors take "are" belongs to the page of "are".
  const isThing = (word: string) => !/^(?:aux|art)\./.test(records.get(word)?.mean[0] ?? "");
  const byTopic = gathered(
    [...depth].flatMap(([word, { extend = [] }]) =>
      (isThing(word) ? extend : []).flatMap(({ name, words }) =>
        words.map(([other]) => [other, [word, name]] as const),
      ),
    ),
  );
  const groupsOf = gathered([...groups].flatMap(([name, words]) => words.map(([word]) => [word, name] as const)));

  const rootsOf = ({ word, parts }: WordRecord): Relation[] => {
    const [text, meaning] = parts?.stem ?? [];
    const others = (byRoot.get(roots.get(word) ?? "") ?? []).filter((other) => other !== word);
    return others.slice(0, most.root).map((other) => [other, `同根 ${text}（${meaning}）`]);
  };
  const groupsIn = ({ word }: WordRecord): Relation[] =>
    (groupsOf.get(word) ?? []).slice(0, 1).flatMap((name) => {
      const members = groups.get(name)!;
      const at = members.findIndex(([member]) => member === word);
      // Its neighbours, so that not every fruit leads to the apple.
      const others = [...members.slice(at + 1), ...members.slice(0, at)];
      return others.slice(0, most.group).map(([other, meaning]): Relation => [other, `同类：${name}`, meaning]);
    });
  const ownTopics = ({ word }: WordRecord): Relation[] =>
    (depth.get(word)?.extend ?? []).flatMap(({ name, words }) =>
      words.map(([other, meaning]): Relation => [other, `话题“${name}”`, meaning]),
    );
  const topicsOf = ({ word }: WordRecord): Relation[] =>
    (byTopic.get(word) ?? []).slice(0, most.topic).map(([other, name]) => [other, `话题“${name}”`]);

  return (record: WordRecord): [word: string, meaning: string][] => {
    const { word, family = [], synonyms = [], antonyms = [] } = record;
    const shown = new Set([word, ...synonyms, ...antonyms, ...family.map(([relative]) => relative)]);
    return [...ownTopics(record), ...rootsOf(record), ...groupsIn(record), ...topicsOf(record)].flatMap(
      ([other, why, meaning = meaningOf(other)]) => {
        if (shown.has(other) || !meaning) return [];
        shown.add(other);
        return [[other, `${meaning} · ${why}`]];
      },
    );
  };
}

function gathered<Value>(pairs: (readonly [key: string, value: Value])[]) {
  const found = new Map<string, Value[]>();
  for (const [key, value] of pairs) found.set(key, [...(found.get(key) ?? []), value]);
  return found;
}
