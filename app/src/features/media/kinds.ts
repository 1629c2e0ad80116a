import type { ListKind } from "@velmo/protocol";
import { links } from "../../core/links";
import { canOpen } from "../../platform/pages/stack";

const pages: { [Kind in ListKind]?: string } = {
  VIDEO: links.mediaStudy(),
  READING: links.articleText(),
  THEME: links.themeReader(),
  CHAPTER: links.chapterReader(),
};

/** Chips for the kinds that the app can show; with a single one there is nothing to choose. */
export function kindChips(chips: { value: ListKind; label: string }[]) {
  const shown = chips.filter(({ value }) => !pages[value] || canOpen(pages[value]));
  return shown.length > 2 ? shown : [];
}
