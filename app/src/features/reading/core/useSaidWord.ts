/*
 * While the voice plays, a timer asks it for its place in the line and turns that into the index
 * of a printed word. Each start clears the timer before it, so no two run together.
 */
import { printedWords } from "@velmo/rules";
import { onScopeDispose, ref, watch, type Ref } from "vue";
import { onHide, onShow } from "../../../platform/pages/hooks";
import { readAloudController as voice, readAloudState } from "../../../study/readAloud";
import type { ReaderLine } from "./readerText";

const tickMs = 60;

/** The word that is being said, by its place in its line; -1 while none is, or nobody looks. */
export function useSaidWord(playing: Readonly<Ref<boolean>>, lineOf: (sentenceUid: string) => ReaderLine | undefined) {
  const said = ref(-1);
  let listening: ReturnType<typeof setInterval> | undefined;
  function listen(isOn: boolean) {
    clearInterval(listening);
    said.value = -1;
    if (!isOn) return;
    listening = setInterval(() => {
      const at = voice.placeSaid();
      const line = lineOf(readAloudState.value.sentenceUid);
      // The first word that ends after the place is the one: with ends at 3 and 9, place 3 gives
      // index 1. Past the last end `findIndex` itself gives -1.
      said.value = at < 0 || !line ? -1 : printedWords(line.english).findIndex(({ end }) => end > at);
    }, tickMs);
  }
  watch(playing, listen);
  onShow(() => listen(playing.value));
  onHide(() => listen(false));
  onScopeDispose(() => listen(false));
  return said;
}
