import { defineAsyncComponent, h } from "vue";
import { explained } from "../../platform/pages/pageFile";
import { showToast } from "../../platform/dialogs";
import { isReachable } from "../../platform/network";
import LoadArea from "../../ui/LoadArea.vue";
import ZoluPageLoading from "../../ui/ZoluPageLoading.vue";

/* A text to read, hear and look words up in: articles, chapters and stories hand it their lines and calls. */
export { default as TextHeading } from "./core/TextHeading.vue";
export { default as TextReader } from "./core/TextReader.vue";
export type { ReaderLine, ReaderParagraph, ReaderText, ReadingProgress, SavedPractice } from "./core/readerText";

/* Its parts, for a reader with a face of its own. */
export { default as FixedPhrases } from "./core/FixedPhrases.vue";
export { default as ReaderSettings } from "./core/ReaderSettings.vue";
export { default as TextLine } from "./core/TextLine.vue";
export { default as VoiceBar } from "./core/VoiceBar.vue";
export * from "./core/readerSettings";
export { useReader, type Reader } from "./core/useReader";
export { tellFailure } from "./tellFailure";

// Browsers remember until the next reload that a module didn't come.
const lostLibrary = {
  state: "error",
  refusal: "",
  load: async () => ((await isReachable()) ? location.reload() : showToast("请检查网络后重试")),
} as const;

/** The shelf of graded books, for whoever gives it room; it comes when it is first looked at. */
export const GradedLibrary = defineAsyncComponent({
  loader: () =>
    import("./chapters/GradedLibrary.vue").catch((error: object) => {
      explained.add(error); // the page says it in its place
      throw error;
    }),
  loadingComponent: ZoluPageLoading,
  errorComponent: () => h(LoadArea, { of: lostLibrary, failure: "分级书库暂时无法加载，请重试" }),
});
