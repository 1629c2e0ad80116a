import { computed, shallowRef, type WritableComputedRef } from "vue";
import { readStored, writeStored } from "../../../platform/storage";
import type { ReadAloudMode } from "../../../study/readAloud";

/** A setting that all readers share. What nobody can have chosen is passed over. */
export function kept<T>(key: string, first: T, choices: readonly T[]): WritableComputedRef<T> {
  const stored = readStored<T>(key);
  const value = shallowRef(stored !== undefined && choices.includes(stored) ? stored : first);
  return computed({
    get: () => value.value,
    set(wanted) {
      value.value = wanted;
      writeStored(key, wanted);
    },
  });
}
const onOrOff = [true, false];

export const showsChinese = kept("reading-show-chinese", true, onOrOff);
export const followsVoice = kept("reading-auto-follow", true, onOrOff);
const modes: ReadAloudMode[] = ["sequential", "sentence", "article"];
export const playMode = kept("reading-repeat-mode", modes[0]!, modes);
/** A chapter of a book is read in a way of its own. */
export const chapterPlayMode = kept("chapter-play-mode", modes[0]!, modes);
/** The voice speaks as fast as people do, or a little slower. */
export const speeds = [0.8, 1];
export const speed = kept("reading-speed", 1, speeds);
export const textSizes = [32, 36, 40, 44];
export const textSize = kept("reading-font-size", 36, textSizes);
