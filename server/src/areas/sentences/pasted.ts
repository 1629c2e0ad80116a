/**
 * Sentences from whatever a teacher pastes: numbered or not, English and Chinese side by side, line by line or page by
 * page. Each English sentence takes the Chinese that translates it; none is made up.
 */
export type PastedSentence = { en: string; cn: string; page?: number };

type Piece = { text: string; isChinese: boolean };

/** `autoSplit` cuts each line into its sentences; otherwise a line stays whole, and only its Chinese is taken out. */
export function readPasted(lines: string[], autoSplit: boolean): PastedSentence[] {
  const found: PastedSentence[] = [];
  const written = (autoSplit ? lines.flatMap(pairsOf) : lines).map(tidied);
  for (const { page, lines: onPage } of byPages(written.filter((line) => line && !chineseHeading.test(line)))) {
    const cut = (autoSplit ? unwrapped(onPage) : onPage).map((line) => piecesOf(line, autoSplit));
    for (const [english, chinese] of blocksOf(cut))
      found.push(...aligned(english, chinese, autoSplit).map((pair) => ({ ...pair, ...(page && { page }) })));
  }
  return found;
}

/** "get up 起床    go to bed 睡觉", "look for 寻找; look at 看", "look for 寻找 2. look at 看": a pair ends where English follows the gap. */
const pairsOf = (line: string) =>
  line.split(
    onlyPairs.test(line.trim())
      ? /(?<=\p{Script=Han}) +/u
      : /(?<=\p{Script=Han}[)）\]】]?)(?:\t| {2,}|\u3000+| *[;；] *| *(?=[(（]?\d{1,3}[.、)）] ?[a-z]))(?=[(（\d]|[a-z])/iu,
  );
/** "get up 起床 go to bed 睡觉": nothing but pairs, with one blank between them. */
const onlyPairs = /^(?:[a-z][a-z'’ -]* \p{Script=Han}+ +)+[a-z][a-z'’ -]* \p{Script=Han}+$/iu;

/** "二、语法", "【重点句子】", "重点句型": says what follows, and translates nothing. */
const chineseHeading =
  /^(?:(?:[一二三四五六七八九十]+[、.．]|【)[^a-z。！？]*|(?:重点|核心|必背|必会|[三四]会|常用|本课|本单元|课文)\p{Script=Han}{0,4}(?:句型|句子|短语|词组|单词|词汇|语法|对话|原文|翻译)[:：]?)$/iu;

const tidied = (line: string) =>
  line
    .replace(/^\s*\d{1,3}\t/, "") // a spreadsheet's first column
    .normalize("NFC")
    .replace(/[\u200b-\u200f\ufeff]/g, "")
    .replace(/\s+/g, " ")
    .trim();

/** "Page 3", "p12", "第3页" alone on a line, also between strokes: "--- Page 3 ---". */
const pageMarker = /^[-–—=_*·~ ]*(?:(?:page|p\.?|页码) ?[:：#-]? ?(\d+) ?页?|第 ?(\d+) ?页)[-–—=_*·~ ]*$/i;

function byPages(lines: string[]) {
  const pages: { page?: number; lines: string[] }[] = [{ lines: [] }];
  for (const line of lines) {
    const [isMarker, one, other] = pageMarker.exec(line) ?? [];
    if (isMarker) pages.push({ page: Number(one ?? other), lines: [] });
    else pages.at(-1)!.lines.push(line);
  }
  return pages;
}

const han = /\p{Script=Han}/u;
const hasEnded = (line: string) => /[.!?…。！？:：;；]["'”’)\]）】」』]*$/.test(line);
const isNumbered = (line: string) => listNumber.test(line);

/** After these a sentence goes on, also with a name. */
const linking =
  /(?:,|\b(?:an?|the|to|of|in|on|at|for|from|with|by|and|or|but|my|your|his|her|our|their|is|are|was|were))$/i;

/**
 * Books break a sentence where the line is full: what goes on in small letters, or in long Chinese lines, is one. A list
 * of phrases has no capitals.
 */
export function unwrapped(lines: string[]) {
  const whole: string[] = [];
  for (const line of lines) {
    const before = whole.at(-1);
    const goesOn = before !== undefined && !hasEnded(before) && !isNumbered(line);
    const isBroken = goesOn && /[A-Z]/.test(before) && !han.test(before) && /[a-z,]$/i.test(before);
    if (isBroken && (/^[a-z]/.test(line) || (linking.test(before) && /^[A-Z]/.test(line))))
      whole.splice(-1, 1, `${before} ${line}`);
    else if (goesOn && han.test(before.at(-1)!) && han.test(line[0]!) && before.length > 17)
      whole.splice(-1, 1, before + line);
    else whole.push(line);
  }
  return whole;
}

/** "1. ", "(2)", "③", "• ", "A: " before a sentence. "3.5" is none. */
const listNumber = /^(?:[([（]?\d{1,3} ?[.)\]、．）:：](?!\d) ?|[①-⑳] ?|[•●▪■◆★·*–—-] |[A-Z][:：] ?)+/;

/** A line's stretches of one language, without the signs that stood between them. */
function piecesOf(line: string, autoSplit: boolean): Piece[] {
  const pieces = sentencesIn(line)
    .flatMap(byLanguage)
    .map(({ text, isChinese }) => ({ text: bare(text, isChinese), isChinese }))
    .filter(({ text, isChinese }) => (isChinese ? han : /[a-z]/i).test(text));
  if (autoSplit) return pieces;
  const whole: Piece[] = [];
  for (const piece of pieces) {
    const last = whole.at(-1);
    if (last?.isChinese === piece.isChinese) last.text += (piece.isChinese ? "" : " ") + piece.text;
    else whole.push({ ...piece });
  }
  return whole;
}

function bare(text: string, isChinese: boolean) {
  const plain = text.replace(listNumber, "").trim();
  if (!isChinese) return plain.replace(/[\s=:：|/(（[【–—-]+$/, "").replace(/^[\s=|/)）\]】–—-]+/, "");
  const opened = plain.replace(/^[\s=:：|/–—-]+|[\s|/–—-]+$/g, "");
  return /^[(（[【](.*)[)）\]】][.。]?$/.exec(opened)?.[1]!.trim() ?? opened;
}

/** "apple 苹果" are two, "我叫 Ben" and "I like 豆腐 a lot" one each. */
function byLanguage(text: string): Piece[] {
  if (!han.test(text)) return [{ text, isChinese: false }];
  if (!/[a-z]/i.test(text)) return [{ text, isChinese: true }];
  const wordsIn = (part: string) => part.match(/\b(?:[a-z][a-z'’-]+|[ai])\b/gi) ?? [];
  const [, first = "", rest = ""] =
    /^([^\p{Script=Han}]*[a-z][^\p{Script=Han}]*)(\p{Script=Han}[^a-z]*)$/iu.exec(text) ?? [];
  if (first && (wordsIn(first).length > 1 || !/[，。！？]/.test(rest))) {
    const opening = /[(（[【“]?$/.exec(first)![0];
    return [
      { text: first.slice(0, first.length - opening.length), isChinese: false },
      { text: opening + rest, isChinese: true },
    ];
  }
  const [, before = "", after = ""] =
    /^([^a-z]*\p{Script=Han}[^a-z]*?)(["“]?[a-z][^\p{Script=Han}]*)$/iu.exec(text) ?? [];
  // "苹果 apple" is a word and its meaning; "我叫 Ben" and "我爱 apple" are Chinese.
  const isEntry =
    /^[a-z-]+$/.test(after) && /^\p{Script=Han}{1,6} ?$/u.test(before) && !/[我你他她它这那是叫]/.test(before);
  if (before && (wordsIn(after).length > 1 || isEntry))
    return [
      { text: before, isChinese: true },
      { text: after, isChinese: false },
    ];
  return [{ text, isChinese: wordsIn(text).length < text.match(/\p{Script=Han}/gu)!.length }];
}

/** What an end of a sentence doesn't follow: "Mr. Li", "e.g. apples". After some a new one may begin: "at 7 a.m. We left." */
const titles = /(?:^|[\s("“])(?:Mr|Mrs|Ms|Dr|Prof|St|Mt|Jr|Sr|vs|No|Fig|e\.g|i\.e|approx|[A-HJ-Z])\.$/;
const abbreviations = /(?:^|[\s("“\d])(?:a\.m|p\.m|etc|U\.S|U\.K|Inc|Ltd|Co)\.$/i;
/** "Stop!" Tom shouted. */
const speaks =
  /^(?:[A-Z][\w-]*\.? ){1,3}(?:said|says|asked|asks|shouted|cried|called|answered|replied|whispered|thought|added)\b/;

export function sentencesIn(text: string): string[] {
  const found: string[] = [];
  let start = 0;
  for (const { 0: sign, index } of text.matchAll(/[.!?…。！？]+["'”’)\]）】」』]*/g)) {
    const end = index + sign.length;
    const so = text.slice(start, end);
    const rest = text.slice(end);
    if (rest && /\p{L}/u.test(so) && endsHere(so, rest)) {
      found.push(so.trim());
      start = end;
    }
  }
  return [...found, text.slice(start).trim()].filter(Boolean);
}

/** What somebody says stays together, unless she says a lot. */
const isSpeaking = (so: string) =>
  so.length < (han.test(so) ? 40 : 120) &&
  ((so.match(/"/g)?.length ?? 0) % 2 === 1 || so.lastIndexOf("“") > so.lastIndexOf("”"));

function endsHere(so: string, rest: string) {
  if (isSpeaking(so)) return false;
  if (/[。！？]["'”’)\]）】」』]*$/.test(so) || han.test(rest.trimStart()[0] ?? "")) return true;
  const next = rest.trimStart().replace(/^["'“‘(]+/, "");
  const isSmall = /^[a-z]/.test(next);
  if (/["'”’]$/.test(so) && (isSmall || speaks.test(next))) return false;
  if (/(\.{2,}|…)["'”’)\]]*$/.test(so)) return !isSmall && rest.startsWith(" ");
  // "Hello.How are you?" has lost its blank; "3.5" and "velmo.cn" have none.
  if (!rest.startsWith(" ")) return /[a-z][.!?]+$/.test(so) && /^[A-Z][a-z' ]/.test(rest);
  return !titles.test(so) && !(abbreviations.test(so) && !/^[A-Z]/.test(next));
}

/**
 * What belongs together: the English and the Chinese of one line, or of neighbouring lines. Where the first English has
 * its Chinese before it, so have the others.
 */
function blocksOf(lines: Piece[][]): [english: string[], chinese: string[]][] {
  const blocks: { english: string[]; chinese: string[]; isChineseFirst: boolean }[] = [];
  let isOpen = false;
  for (const line of lines) {
    const isMixed = new Set(line.map(({ isChinese }) => isChinese)).size > 1;
    if (isMixed) isOpen = false;
    for (const { text, isChinese } of line) {
      const last = blocks.at(-1);
      const turnsBack =
        last && (last.isChineseFirst ? last.english.length : last.chinese.length) && isChinese === last.isChineseFirst;
      if (!last || !isOpen || turnsBack) blocks.push({ english: [], chinese: [], isChineseFirst: isChinese });
      blocks.at(-1)![isChinese ? "chinese" : "english"].push(text);
      isOpen = true;
    }
    if (isMixed) isOpen = false;
  }
  return blocks.map(({ english, chinese }) => [english, chinese]);
}

/** So many Chinese characters say what one English letter does. */
const perLetter = 0.32;
/** "Unit 3", "第三课" */
const heading =
  /^(?:unit|lesson|chapter|module|part) ?\w+\b|^第 ?[\d一二三四五六七八九十百]+ ?(?:单元|课|章|节|部分|讲)/i;

/** How little a Chinese text looks like what the English says: by its length, its last sign, and whether both are headings. */
function unlikeness(en: string, cn: string) {
  const [said, meant] = [en, cn].map((text) => text.match(/\p{L}/gu)?.length ?? 0) as [number, number];
  const signOf = (text: string) =>
    text
      .match(/[.!?。！？…]/g)
      ?.at(-1)
      ?.replace("。", ".")
      .replace("！", "!")
      .replace("？", "?");
  return (
    Math.abs(Math.log((said * perLetter + 1) / (meant + 1))) +
    (signOf(en) === signOf(cn) ? 0 : 0.7) +
    (heading.test(en) === heading.test(cn) ? 0 : 5)
  );
}

/** The cheapest way to lay two texts side by side: sentence to sentence, two to one, or one without a partner. */
function aligned(english: string[], chinese: string[], mayJoin: boolean): { en: string; cn: string }[] {
  type Step = { cost: number; en: number; cn: number };
  const steps: [en: number, cn: number, cost: number][] = [
    [1, 1, 0],
    [1, 2, 1],
    ...(mayJoin ? ([[2, 1, 1]] as [number, number, number][]) : []),
    [1, 0, 1.8],
    [0, 1, 1.8],
  ];
  const best: (Step | undefined)[][] = Array.from({ length: english.length + 1 }, () => []);
  best[0]![0] = { cost: 0, en: 0, cn: 0 };
  const textOf = (i: number, en: number, j: number, cn: number) => ({
    en: english.slice(i, i + en).join(" "),
    cn: chinese.slice(j, j + cn).join(""),
  });
  // Both run side by side: what stands far apart belongs to other sentences, and to compare all takes seconds.
  const slope = chinese.length / (english.length || 1);
  const reach = 20 + slope;
  for (let i = 0; i <= english.length; i++)
    for (let j = Math.max(0, Math.ceil(i * slope - reach)); j <= Math.min(chinese.length, i * slope + reach); j++)
      for (const [en, cn, dear] of best[i]![j] ? steps : []) {
        if (i + en > english.length || j + cn > chinese.length) continue;
        const pair = textOf(i, en, j, cn);
        const joinsHeading = en === 2 && !hasEnded(english[i]!) ? 1.5 : 0;
        const cost = best[i]![j]!.cost + dear + joinsHeading + (en && cn ? unlikeness(pair.en, pair.cn) : 0);
        if (cost < (best[i + en]![j + cn]?.cost ?? Infinity)) best[i + en]![j + cn] = { cost, en, cn };
      }
  const pairs: { en: string; cn: string }[] = [];
  for (let i = english.length, j = chinese.length; i || j;) {
    const { en, cn } = best[i]![j]!;
    i -= en;
    j -= cn;
    if (en) pairs.unshift(textOf(i, en, j, cn));
  }
  return pairs;
}
