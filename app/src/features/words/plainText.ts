/** Sentences and meanings of the dictionary may carry markup; a voice, a clipboard and a search want the text alone. */
export const plainText = (markup: string) => markup.replace(/<[^>]*(>|$)/g, "").trim();
