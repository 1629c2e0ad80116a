const weakForms: Record<string, string> = {
  and: "ənd",
  as: "əz",
  at: "ət",
  be: "bi",
  for: "fə",
  from: "frəm",
  had: "həd",
  than: "ðən",
  that: "ðət",
  to: "tə",
};
/** Nobody stresses these before a word that matters; at the end, as in "go on", the second group is stressed. */
const unstressed = new Set([
  ...Object.keys(weakForms),
  ..."a an the of or if is are my your you you're one's it this with upon would".split(" "),
]);
const unstressedBefore = new Set(["in", "on", "by", "into", "there"]);

const isLinked = (next = "") => /^[ˈˌ]?[aeiouæɑɒɔəɜɪʊʌ]/.test(next);

/**
 * A phrase as it is said: "əz ə ˌmætər əv ˈfækt". `words` are its words' own transcriptions; the main stress lies on the
 * word number `main`, or on the last one that can have it.
 */
export function phraseOf(spellings: string[], words: string[], accent: "uk" | "us", main = lastStressed(spellings)) {
  return words
    .map((word, at) => {
      const [spelling, next] = [spellings[at]!, words[at + 1]];
      if (at === main) return linked(spelling, word.includes("ˈ") ? word : `ˈ${word}`, next);
      const weak = weakForm(spelling, accent, next);
      if (weak) return weak;
      const isSecond = at < main && !isUnstressed(spelling, at === words.length - 1);
      return linked(spelling, isSecond ? withSecondStress(word) : word.replace(/[ˈˌ]/g, ""), next);
    })
    .join(" ");
}

function lastStressed(spellings: string[]) {
  const last = spellings.length - 1;
  const found = spellings.findLastIndex((spelling, at) => !isUnstressed(spelling, at === last));
  return found < 0 ? last : found;
}

const isUnstressed = (spelling: string, isLast: boolean) =>
  unstressed.has(spelling) || (!isLast && unstressedBefore.has(spelling));

/** "ˌɪnfəˈmeɪʃn" becomes "ˌɪnfəmeɪʃn" before "tekˈnɒlədʒi". */
function withSecondStress(word: string) {
  if (word.includes("ˌ")) return word.replace("ˈ", "");
  return word.includes("ˈ") ? word.replace("ˈ", "ˌ") : `ˌ${word}`;
}

/** "Look at" ends on a full vowel. */
function weakForm(word: string, accent: "uk" | "us", next?: string) {
  if (!next && /^(at|for|from)$/.test(word)) return undefined;
  if (word === "to" && isLinked(next)) return "tu";
  if (word === "the" && isLinked(next)) return "ði";
  return word === "for" && (isLinked(next) || accent === "us") ? "fər" : weakForms[word];
}

/** The British r is heard before a vowel: "ˌfɑːr əˈweɪ". */
function linked(spelling: string, word: string, next?: string) {
  return next && isLinked(next) && /re?$/.test(spelling) && /[əɔɑɜ]ː?$/.test(word) ? `${word}r` : word;
}
