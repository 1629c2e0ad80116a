const fileNote = /(?:mobi|epub|pdf|mp3|AR\s*\d|\d+\s*L|G\d|\d+\s*y)/i;

/** Publishers write numbers, formats and editions into the names of their series; none of it belongs on a shelf. */
export const seriesTitle = (title = "") =>
  title
    .replace(/^\s*\d+[.、]\s*/, "")
    .replace(/[(（][^()（）]*[)）]/g, (part) => (fileNote.test(part) ? "" : part))
    .replace(/\s*\d+\s*本.*(?:epub|mobi|pdf).*$/i, "")
    .trim();
