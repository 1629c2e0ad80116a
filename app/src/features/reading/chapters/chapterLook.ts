import { kept } from "../core/readerSettings";

/** A chapter runs on, or lies there in leaves to turn. */
export const chapterLook = kept<"flow" | "paged">("chapter-reading-mode", "flow", ["flow", "paged"]);
