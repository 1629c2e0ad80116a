/** Sentences and meanings of the dictionary may carry markup; a voice and a search want the text alone. */
export const plainText = (markup: string) => markup.replace(/<[^>]*(>|$)/g, "").trim();

/** The words of a marked-up sentence. A mark over several of them stands on each. */
export function markedWords(markup: string): string[] {
  const open: string[] = [];
  return markup.split(/ (?![^<>]*>)/).map((word) => {
    const marked = open.join("") + word;
    for (const [tag, name] of word.matchAll(/<(\/?[a-z]+\d?)[^>]*>/gi)) {
      if (name!.startsWith("/")) open.pop();
      else if (name!.toLowerCase() !== "br") open.push(tag);
    }
    return marked;
  });
}
