import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import DiaryTool from "./DiaryTool.vue";
import { isDiaryOpen } from "./open";

const DiaryBook = later(
  () => import("./DiaryBook.vue"),
  () => (isDiaryOpen.value = false),
);

export const diary: Panel = {
  "diary-open": DiaryTool,
  over: () => isDiaryOpen.value && h(DiaryBook),
};
