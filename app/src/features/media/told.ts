import type { ContentItem } from "@velmo/protocol";

/** How far she is with something, for the foot of its card. */
export const learned = (percent: number) => ({ percent, label: percent > 0 ? `已学 ${percent}%` : "未开始" });

/** What it is called: an article has its English name first, as films and its own page do. */
export function namesOf({ contentType, title, titleEn, titleCn }: ContentItem) {
  const isNamedTwice = contentType === "READING" && titleEn && titleEn !== title;
  return isNamedTwice ? { name: titleEn, second: title } : { name: title, second: titleCn };
}
