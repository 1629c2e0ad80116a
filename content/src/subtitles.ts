import type { SpokenLine } from "./programmes.ts";

const time = /(?:(\d+):)?(\d{1,2}):(\d{2})[,.](\d{1,3})/;
const from = new RegExp(`^\\s*${time.source}\\s*-->\\s*${time.source}`);
const secondsOf = ([hours = "0", minutes, seconds, part]: (string | undefined)[]) =>
  Number(hours) * 3600 + Number(minutes) * 60 + Number(`${seconds}.${part}`);
const isChinese = (text: string) => /\p{Script=Han}/u.test(text);
const shortest = 0.1;

/**
 * The lines of an SRT or VTT file: in each cue the English, and its Chinese on a line of its own. A cue without English,
 * such as "（音乐）", is nothing to learn. A line never lasts into the next one.
 */
export function subtitleLines(text: string): SpokenLine[] {
  const cues = text
    .replace(/^\uFEFF/, "")
    .replace(/\r\n?/g, "\n")
    .split(/\n[ \t]*\n/)
    .flatMap((cue) => {
      const lines = cue.split("\n");
      const at = lines.findIndex((line) => from.test(line));
      const times = from.exec(lines[at] ?? "");
      if (!times) return [];
      const said = lines.slice(at + 1).map(plain);
      const english = said.filter((line) => !isChinese(line) && /[a-z]/i.test(line)).join(" ");
      const chinese = said.filter(isChinese).join("");
      return english ? { english, chinese, start: secondsOf(times.slice(1, 5)), end: secondsOf(times.slice(5)) } : [];
    })
    .sort((a, b) => a.start - b.start);
  return cues.map((cue) => {
    const next = cues.find(({ start }) => start > cue.start)?.start ?? Infinity;
    const end = cue.end > cue.start ? Math.min(cue.end, next) : next;
    return { ...cue, end: Math.max(Number.isFinite(end) ? end : 0, cue.start + shortest) };
  });
}

/** Without the signs for italics, colours and places on the screen, and without a dash before who speaks. */
const plain = (line: string) =>
  line
    .replace(/<[^>]*>|\{\\[^}]*\}/g, "")
    .replace(/&amp;/g, "&")
    .replace(/&nbsp;/g, " ")
    .replace(/^\s*[-–—]\s*/, "")
    .replace(/\s+/g, " ")
    .trim();
