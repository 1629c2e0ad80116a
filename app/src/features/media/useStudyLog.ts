/*
 * Writes study events for the programme on the page: jumps, hearts and marked words are noted from
 * here, others through the returned function. Each goes through note, which drops it while the
 * page is hidden or no video is loaded.
 */
import type { ProgramDetail, ProgramLine } from "@velmo/protocol";
import { onScopeDispose, watch, type Ref } from "vue";
import { appEvents } from "../../core/appEvents";
import { onHide, onShow } from "../../platform/pages/hooks";
import { appendMediaStudyEvent, programmePlayer, type MediaStudyEvent } from "../../study/programme";

/** Keeps on this phone what she does on a programme's page, as long as it is in front. */
export function useStudyLog(
  video: Readonly<Ref<ProgramDetail["video"] | undefined>>,
  current: Readonly<Ref<ProgramLine | undefined>>,
  /** That of the word which was looked up last. */
  lineOfWord: () => ProgramLine | undefined = () => undefined,
) {
  let isInFront = true;
  onShow(() => (isInFront = true));
  onHide(() => (isInFront = false));

  function note(type: MediaStudyEvent["type"], about: Omit<MediaStudyEvent, "type"> = {}) {
    // -1 stands for no current line; a sentenceId in about is spread later and wins.
    const sentenceId = current.value?.sentenceIndex ?? -1;
    if (isInFront && video.value)
      appendMediaStudyEvent(video.value.videoId, { type, ...(type !== "enter" && { sentenceId }), ...about });
  }
  // Run synchronously, so two jumps in one tick give two notes instead of being merged into one.
  watch(
    () => programmePlayer.playing.jumps,
    () => note("seek-sentence"),
    { flush: "sync" },
  );
  const stops = [
    appEvents.on("youtube-sentence-favorite-changed", ({ videoId, sentenceIndex: sentenceId, favoriteFlag }) => {
      if (videoId === video.value?.videoId)
        note(favoriteFlag ? "collect-sentence" : "uncollect-sentence", { sentenceId });
    }),
    appEvents.on("wordMarked", ({ word, ...mark }) => {
      // A word may come from another line than the current one; without such a line, note falls
      // back to the current.
      const line = lineOfWord();
      const about = { word, ...(line && { sentenceId: line.sentenceIndex }) };
      if ("collect" in mark) note(mark.collect ? "collect-word" : "uncollect-word", about);
      else note(mark.familiarity ? "mark-word-familiar" : "clear-word-familiarity", about);
    }),
  ];
  // The event subscriptions would otherwise outlive the page and go on noting.
  onScopeDispose(() => stops.forEach((stop) => stop()));
  return note;
}
