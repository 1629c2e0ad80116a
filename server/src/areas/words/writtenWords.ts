/** What stands in one place of somebody's word list: a word or a phrase, and the Chinese that she wrote beside it. */
export type Written = {
  /** Ways to read it, the most faithful first; the dictionary decides. */
  tries: string[];
  /** "n. 同学", or "". */
  meaning: string;
};

const pos = "(?:n|v|vt|vi|adj|adv|a|ad|prep|pron|conj|num|art|int|interj|aux|det|modal|phr|abbr|pl)\\.(?![A-Za-z])";
const ofSpeech = `(?<![A-Za-z.])${pos}`;
/** Some Chinese words have English letters. */
const han = "(?:T恤|X光|U盘|卡拉OK|\\p{Script=Han})";
/** Parts of speech and Chinese, with what stands between them; English ends it. */
const chinese = new RegExp(`(?:${ofSpeech}|${han})(?:${han}|${ofSpeech}|[^A-Za-z])*`, "gu");
const framedPos = new RegExp(`[(（]\\s*(${pos})\\s*[)）]`, "g");
const phonetic = /(?<![A-Za-z])\/(?! )[^/]+(?<! )\/|\[[^\]]*\]|［[^］]*］/g;
const between = /[;；,，、|\t→]|\s[/／=–—-]\s|(?<=[A-Za-z])[/／](?=[A-Za-z])|\s{3,}/;
const unitName = "^\\W*(?:starter\\s+)?(?:unit|module|lesson|chapter|part|week|section|grade|topic)\\s*\\d+";
/** "Unit 1 At the Zoo", but not "Unit 1: apple, pear" */
const heading = new RegExp(`${unitName}(?![^,;，；、]*[,;，；、])`, "i");
const frame = new RegExp(`${unitName}\\s*[:：]?|\\s(?:p|page)\\.?\\s*\\d+$`, "gi");
const number = /^\s*(?:[(（]?\d{1,3}\s*[.．、:：)）]|[①-⑳]|\d{1,3}\s)/;

const longest = 300;
const wide = /[０-９Ａ-Ｚａ-ｚ]/g;
const narrow = (sign: string) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0);
const unframed = (text: string) => text.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}.]+$/gu, "");

/** The words of a line as teachers write, copy and photograph them: with numbers, phonetics, parts of speech and Chinese. */
export function writtenWords(line: string): Written[] {
  const plain = line.slice(0, longest).replace(wide, narrow).replaceAll("’", "'").trim();
  if (!/[A-Za-z]/.test(plain) || heading.test(plain)) return [];
  const text = plain.replace(frame, "").replace(number, "").replace(phonetic, " ").replace(framedPos, "$1 ");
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
  const goesFirst = found.at(-1)?.behind === "";
  return found.flatMap(({ english, before: first, behind }) => {
    const meaning = meaningIn(goesFirst ? first : behind);
    const parts = english.split(between).filter((part) => /[A-Za-z]/.test(part));
    return parts.map((part) => ({ tries: waysToRead(part), meaning }));
  });
}

/** With a frame around it, and without what a teacher adds to a phrase: "(to) look at sb." */
function waysToRead(part: string) {
  const bare = unframed(part).replace(/\.$/, "");
  const opened = bare.replace(/[()（）]/g, "");
  const shorter = bare.replace(/[(（][^)）]*[)）]?/g, " ");
  const objects = /\b(?:do(?:ing)? )?(?:sb|sth|somebody|something|someone|one)(?:'s)?\b\.?|…|\.{2,}/g;
  const withoutObjects = shorter.replace(objects, " ");
  const begins = /^\s*(?:to|an?|the|be)\s+/i;
  const ways = [
    part,
    bare,
    opened,
    shorter,
    withoutObjects,
    withoutObjects.replace(begins, ""),
    withoutObjects.replace(/\sto\s*$/, ""),
  ];
  const clean = ways.map((way) => way.replace(/\s+/g, " ").trim());
  return [...new Set(clean)].filter((way) => /[A-Za-z]/.test(way));
}

function meaningIn(run: string) {
  if (!/\p{Script=Han}/u.test(run)) return "";
  const text = run.replace(/^[\s:：=–—-]+|[\s;；,，、(（]+$/g, "");
  return text.replace(/^([^(（]*)[)）]$/, "$1").replace(/\s+/g, " ");
}
