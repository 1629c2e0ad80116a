import { defineAsyncComponent } from "vue";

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

/** The shelf of graded books, for whoever gives it room; it comes when it is first looked at. */
export const GradedLibrary = defineAsyncComponent(() => import("./chapters/GradedLibrary.vue"));
