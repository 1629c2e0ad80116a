import type { LineMark } from "./lineWords";

/** Sentences and meanings of the dictionary may carry markup; a voice and a search want the text alone. */
export const plainText = (markup: string) => markup.replace(/<[^>]*(>|$)/g, "").trim();

/** A marked-up sentence as a line: what stood in marks stands out. */
export function lineOfMarkup(markup: string): { english: string; marks: LineMark[] } {
  let english = "";
  let end = 0;
  const open: number[] = [];
  const marks: LineMark[] = [];
  for (const { 0: tag, 1: name = "", index } of markup.matchAll(/<(\/?[a-z]+\d?)[^>]*>/gi)) {
    english += markup.slice(end, index);
    end = index + tag.length;
    if (name.toLowerCase() === "br") english += "\n";
    else if (!name.startsWith("/")) open.push(english.length);
    else if (open.length) marks.push({ start: open.pop()!, end: english.length, look: "strong" });
  }
  return { english: english + markup.slice(end), marks };
}
