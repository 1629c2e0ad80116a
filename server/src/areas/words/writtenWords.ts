/** What stands in one place of somebody's word list: a word or a phrase, and the Chinese that she wrote beside it. */
export type Written = {
  /** Ways to read it, the most faithful first; the dictionary decides. */
  tries: string[];
  /** What stands in it, for when the dictionary has none of those: "think" in "think of". */
  parts: string[];
  /** "n. 同学", or "". */
  meaning: string;
};

const pos =
  "(?:n|v|vt|vi|adj|adv|a|ad|prep|pron|conj|num|art|int|interj|aux|det|modal|phr|abbr|pl|(?:modal|aux|link|linking)\\s+v)\\.(?![A-Za-z])";
const barePos = "(?<=\\s)(?:n|v|vt|vi|adj|adv|prep|pron|conj|num)(?=\\s*(?:\\p{Script=Han}|$))";
const ofSpeech = `(?:(?<![A-Za-z.])${pos}|${barePos})`;
/** Some Chinese words have English letters: "DVD player DVD机", but not "the UK英国". */
const han =
  "(?:T恤|X光|U盘|卡拉OK|(?<=[A-Za-z0-9]\\s+)(?<!\\b(?:the|an?)\\s+)[A-Z][A-Z0-9]{0,3}(?=\\p{Script=Han})|\\p{Script=Han})";
/** "(we的反身代词)" */
const note = `[(（][^()（）]*${han}[^()（）]*[)）]`;
/** Parts of speech and Chinese, with what stands between them; English ends it. */
const chinese = new RegExp(`(?:${note}|${ofSpeech}|${han})(?:${note}|${han}|${ofSpeech}|[^A-Za-z])*`, "gu");
const framedPos = /[(（]\s*(n|v|vt|vi|adj|adv|a|prep|pron|conj|num|int|phr)\.?\s*[)）]/g;
/** "(began, begun)", "(= program)", "(pl. children)" */
const forms = /[(（](?:[^()（）\p{Script=Han}]*[,，/=][^()（）\p{Script=Han}]*|\s*pl\b[^()（）\p{Script=Han}]*)[)）]/gu;
/** What dictionaries say of a word's use. */
const usage =
  /[(（]\s*(?:NAmE|AmE|BrE|US|UK|infml|fml|informal|formal|esp|abbr|old use|[二三四]会|重点|难点|选学)\.?\s*[)）]/gi;

const spoken = "ɑɒæəɚɛɜɝɪʊʌθðʃʒŋɡɔˈˌː";
const phonetics = [
  new RegExp(`/[^/\\p{Script=Han}]*[${spoken}:'][^/\\p{Script=Han}]*/`, "gu"),
  /(?<![A-Za-z.])\/(?! )[^/\p{Script=Han}]+(?<! )\/|\[[^\]]*\]|［[^］]*］/gu,
  new RegExp(`[A-Za-z${spoken}:'.-]*[${spoken}][A-Za-z${spoken}:'.-]*`, "g"),
];
const between =
  /[;；,，、|｜\t→=＝↔⇔≠]|\s[/／=–—-]\s|(?<=[A-Za-z.])[/／–—](?=[A-Za-z])|(?<=[–—][A-Za-z]+)\s+(?=[A-Za-z]+[–—])|\s{3,}/;
/** Two forms in one place: "be was/were been", "learn learnt/learned learnt" */
const twoForms = /(?<=[a-z]\s)(was\/were|got\/gotten|([a-z]+)t\/\2l?ed)(?=\s|$)/g;
const unitName =
  "^\\W*(?:starter\\s+)?(?:unit|module|lesson|chapter|part|week|section|grade|topic|day)\\s*(?:\\d+|(?<=\\s)[A-D]\\b(?:\\s*\\d[a-z]?\\b)?)";
/** "Unit 1 At the Zoo", but not "Unit 1: apple, pear"; the first row of a table */
const heading = new RegExp(
  `${unitName}(?![^,;，；、]*[,;，；、])|^\\W*(?:words?|english)\\W+(?:(?:meaning|chinese|translation|phonetics?)\\b|(?:中文|意思|词义|释义|汉语|翻译|音标)\\W*$)`,
  "i",
);
const frame = new RegExp(
  `${unitName}\\s*[:：]?|^\\W*(?:new |key )?(?:words|phrases|vocabulary)\\s*[:：]|\\s[(（]?\\s*(?:p|page)\\.?\\s*\\d+\\s*[)）]?$`,
  "gi",
);
/** "Lesson 5 apple 苹果": a title begins with a capital, and a word among titles has Chinese beside it or stands alone. */
const wordInUnit =
  /^[^A-Za-z]*(?!(?:new|key|words?|phrases?|vocabulary|text|review|part|section|unit)\b)[a-z](?:.*(?:\p{Script=Han}|\/|\w\.)|\S*$)/u;
const number = /^\s*(?:[(（]?\d{1,3}\s*[.、:：)）]|[①-⑳]|\d{1,3}(?:\s|(?=[a-z]{3}))|[A-H][.、:：)）]\s*(?=[a-z]{2}))/;
/** The next word's number where several stand in a line: "1. apple 苹果 2. pear 梨" */
const nextNumber =
  /(?<=[\s\p{Script=Han};；,，、])(?:[(（]?\d{1,3}\s*[.、)）]|[①-⑳])\s*(?=[A-Za-z])|(?<=\s)[A-H][.、:：)）]\s*(?=[a-z]{2})|(?<=\p{Script=Han}\s*)\s\d{1,3}\s+(?=[A-Za-z])/gu;

const longest = 300;
const unframed = (text: string) => text.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}.]+$/gu, "");

/** Letters and signs as a keyboard has them, without what word processors, chats and printed pages leave in a text. */
function typed(line: string) {
  return line
    .slice(0, longest)
    .replace(/\S*:\/\/\S*/g, " ")
    .replace(/\uFE0F?\u20E3/g, ". ")
    .replace(/[\u00AD\u200B-\u200F\u202A-\u202E\u2060-\u2069\uFEFF]|\uFE0F/g, "")
    .replace(/[\uE000-\uF8FF]/g, " ")
    .replace(/[０-９Ａ-Ｚａ-ｚ．ﬀ-ﬆ]/g, (sign) => sign.normalize("NFKC"))
    .replace(/[À-ž]/g, (sign) => sign.normalize("NFD")[0]!)
    .replace(/[\u0300-\u036F]/g, "")
    .replace(/[\u2010\u2011]/g, "-")
    .replace(/[‘’´`]/g, "'")
    .replace(/"|_{2,}|[(（]\s+[)）]/g, " ")
    .trim()
    .replace(/^[(（]([^()（）]*)[)）]$/, "$1");
}

/** A list without line breaks, in lines that are read whole: each ends where a word begins. */
export const shortLines = (line: string): string[] =>
  line.match(/.{1,280}$|.{1,280}(?<=[,，;；、\p{Script=Han}]\s*)(?=[A-Za-z\d])|.{1,280}(?:\s|$)|.{1,280}/gsu) ?? [];

/** What stands before another word of the family: "rich 富有的 反义词：poor", but not the end of 比例 and 比如. */
const kinship =
  /\s*(?:反义词|近义词|同义词|对应词|过去式|过去分词|现在分词|第三人称单数|复数|比较级|最高级|例句|(?<=\p{Script=Han}\s+|[。；;，,]\s*)(?:例如?|如))[:：]?\s*$/u;
/** "I'm fine, thank you." isn't two words. */
const isSentence = (english: string) =>
  /^\W*[A-Z].*\s.*[.!?？！][)）\s]*$/.test(english) &&
  /\b(?:i|you|he|she|it|we|they|this|that|is|are|am|do|does|my|your)\b/i.test(english);
/** "A: Good morning, Helen!", "— What's this in English?" */
const dialogue = /^\s*(?:[A-Z]\s*[:：]|[A-Z][a-z]+\s*[:：](?=.*[!?？！])|[—–-]+)\s*["“]?[A-Z].*[A-Za-z]["”]?[.!?？！]/;
/** "keep an eye on sb./sth." */
const placeholder = /^\W*(?:sb|sth)\W*$/;

/** The words of a line as teachers write, copy and photograph them: with numbers, phonetics, parts of speech and Chinese. */
export function writtenWords(line: string): Written[] {
  const plain = typed(line);
  const unnamed = plain.replace(frame, "");
  const isHeading = heading.test(plain) && (unnamed === plain || !wordInUnit.test(unnamed));
  if (!/[A-Za-z]/.test(plain) || isHeading || dialogue.test(plain)) return [];
  const bare = phonetics.reduce((text, sounds) => text.replace(sounds, " "), unnamed);
  const text = bare
    .replace(number, "")
    .replace(nextNumber, "\t")
    .replace(framedPos, "$1. ")
    .replace(usage, "")
    .replace(twoForms, (both) => both.replace("/", " "))
    .replace(forms, " ");
  const found: { english: string; before: string; behind: string }[] = [];
  let end = 0;
  let before = "";
  for (const run of [...text.matchAll(chinese), undefined]) {
    const english = text.slice(end, run?.index);
    if (/[A-Za-z]/.test(english)) found.push({ english, before, behind: run?.[0] ?? "" });
    before = run?.[0] ?? "";
    end = (run?.index ?? 0) + before.length;
  }
  // "梨 pear": the Chinese goes first where nothing follows the last word.
  const isChinese = (run = "") => /\p{Script=Han}/u.test(run);
  const goesFirst = isChinese(found[0]?.before) && !isChinese(found.at(-1)!.behind);
  // "apple 苹果 I like apples."
  const words = found.filter(({ english }, at) => !at || !isSentence(english));
  return words.flatMap(({ english, before: first, behind }) => {
    const parts = (isSentence(english) ? [english] : english.split(between)).filter(
      (part) => /[A-Za-z]/.test(part) && !placeholder.test(part),
    );
    // "重点单词：apple, pear", "颜色 red, blue, green"
    const isTitle = goesFirst && parts.length > (/[:：]\s*$/.test(first) ? 1 : 2);
    const meaning = isTitle ? "" : meaningIn((goesFirst ? first : behind).replace(kinship, ""));
    return parts.map((part, at) => {
      const [called, form] = title.exec(unframed(part)) ?? [];
      if (form) return { tries: [called!], parts: [form], meaning: "" }; // the Chinese is his name
      return { tries: [...shared(parts[at - 1], part), ...waysToRead(part)], parts: partsOf(part), meaning };
    });
  });
}

/**
 * The lines of a whole list, each with its words. Where a table was copied cell by cell, a word's Chinese stands in a line
 * of its own: below it, or above it if the list ends with a word.
 */
export function writtenList(lines: string[]): { line: string; words: Written[] }[] {
  const read = lines.map((line) => ({ line, words: writtenWords(line), chinese: meaningIn(typed(line)) }));
  const parts = read.filter(({ words, chinese }) => words.length || chinese);
  const goesFirst = parts[0]?.words.length === 0 && parts.at(-1)?.words.length === 1;
  const bare = parts.filter(({ words: [word, another] }) => word && !another && !word.meaning);
  const beside = bare.map((part) => parts[parts.indexOf(part) + (goesFirst ? -1 : 1)]);
  const isInCells = beside.filter((part) => part?.words.length === 0).length > bare.length / 2;
  if (isInCells)
    for (const [at, { words }] of bare.entries())
      if (beside[at]?.words.length === 0) words[0]!.meaning = beside[at].chinese;
  // The same line twice is one slip of the hand.
  return read.filter(({ line, words }, at) => words.length && lines.indexOf(line) === at);
}

/** "turn on/off" is turn on and turn off. */
function shared(last = "", part: string) {
  const first = last.trim().split(/\s+/).slice(0, -1);
  return first.length && /^\S+\s*$/.test(part) ? [`${first.join(" ")} ${part.trim()}`] : [];
}

const objects =
  /(?<![\w-])(?:do(?:ing)? )?(?:sb|sth|somebody|something|someone|one|oneself)(?:'s)?(?![\w-])\.?|…|\.{2,}/g;
/** "a pair of shoes" */
const measure = /^((?:an?|some|one|two|three|four|five|six|ten) (\S+) of) .*/;
/** "Mr. Green" */
const title = /^(Mr|Mrs|Ms|Miss|Dr)\b\.? [A-Z][a-z]+$/;

/** With a frame around it, and without what a teacher adds to a phrase: "(to) look at sb." */
function waysToRead(part: string) {
  const bare = unframed(part).replace(/(?<!\.)\.$/, "");
  const opened = bare.replace(/[()（）]/g, "");
  const shorter = bare.replace(/[(（][^)）]*[)）]?/g, " ");
  const withoutObjects = shorter.replace(objects, " ");
  const begins = /^\s*(?:to|an?|the|be)\s+/i;
  const ways = [
    part,
    bare,
    opened,
    shorter,
    withoutObjects,
    withoutObjects.replace(begins, ""),
    withoutObjects.replace(/\s(?:do|doing)\s*$/, ""),
    withoutObjects.replace(/\sto(?:\s+do)?\s*$/, ""),
    shorter.replace(/\s\d+(?=\s|$)/g, ""),
    shorter.replace(/\s*\+.*/, ""),
    shorter.replace(/\bsb's\b/, "one's"),
  ];
  return cleaned(ways);
}
function cleaned(ways: string[]) {
  const clean = ways.map((way) => way.replace(/\s+/g, " ").trim());
  return [...new Set(clean)].filter((way) => /[A-Za-z]/.test(way));
}

/** "between…and…" begins with a word, "think of" too; "two pairs of shoes" are "a pair of"; and "b00k" was photographed. */
function partsOf(part: string) {
  const bare = unframed(part).replace(/[(（][^)）]*[)）]?/g, " ");
  return cleaned([
    bare.replace(/\s(?:sb|sth)\b\.?/g, "").replace(/\s(?:of|for|with|from|in|on|at)\s*$/, ""),
    bare.replace(/(?:…|\.{2,}).*/, ""),
    bare.replace(measure, "$1"),
    ...["s", "es"].map((plural) => bare.replace(measure, "a $2 of").replace(`${plural} of`, " of")),
    bare.replace(/(?<=[a-z])0|0(?=[a-z])/g, "o").replace(/(?<=[a-z])1(?=[a-z])/g, "l"),
  ]);
}

function meaningIn(run: string) {
  if (!/\p{Script=Han}/u.test(run)) return "";
  const text = run.replace(/^[\s:：=–—_|｜-]+|[\s;；,，、:：=–—(（|｜\p{Extended_Pictographic}]+$/gu, "");
  return text
    .replace(/^([a-z]+\.)\s*[:：=,，–—/-]+\s*/, "$1 ")
    .replace(/^([^(（【「『]*)[)）】」』]$/, "$1")
    .replace(/^[(（【「『]([^()（）【】「」『』]*)[)）】」』]$/, "$1")
    .replace(/\s+/g, " ");
}
