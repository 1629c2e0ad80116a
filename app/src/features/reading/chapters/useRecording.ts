import type { ChapterPassage, OriginalAudioSpan, OriginalAudioTrack } from "@velmo/protocol";
import { computed, ref, type Ref } from "vue";
import { readAloudController, readAloudState, type RecordedLine } from "../../../study/readAloud";

/** Who reads to her: the voice, sentence by sentence, or a recording of the chapter. Both stay from chapter to chapter. */
const source = ref<"tts" | "original">("tts");
const wantedEdition = ref("");

/** From an address that nobody on the way can change, or from where the app itself comes. */
function isSafe(address: string) {
  const { protocol, origin } = new URL(address, location.href);
  return protocol === "https:" || origin === location.origin;
}
const isPlayable = ({ audioUrl, startMs, endMs }: OriginalAudioSpan) =>
  isSafe(audioUrl) && startMs >= 0 && endMs > startMs;
const inSeconds = ({ audioUrl, trackId, startMs, endMs, words }: OriginalAudioSpan): RecordedLine => ({
  address: audioUrl,
  track: trackId,
  start: startMs / 1000,
  end: endMs / 1000,
  words: words.map((word) => ({ at: word.at, start: word.startMs / 1000 })),
});

type Piece = Pick<ChapterPassage, "audioSpans" | "audioTracks" | "listening" | "capabilities">;

/** The recordings of a chapter, as far as it has come. */
export function useRecording(pieces: Readonly<Ref<readonly Piece[]>>) {
  const spans = computed(() => pieces.value.flatMap(({ audioSpans }) => audioSpans).filter(isPlayable));
  const editions = computed(() => [...new Set(spans.value.map(({ editionId }) => editionId))]);
  const edition = computed({
    get: () => (editions.value.includes(wantedEdition.value) ? wantedEdition.value : (editions.value[0] ?? "")),
    set(wanted) {
      readAloudController.pause();
      wantedEdition.value = wanted;
    },
  });
  const hasVoice = computed(() => pieces.value[0]?.capabilities.tts === true);
  const isRecorded = computed(() => spans.value.length > 0);
  /** A chapter that nobody has recorded is read by the voice. */
  const reads = computed({
    get: () => (isRecorded.value && (!hasVoice.value || source.value === "original") ? "original" : "tts"),
    set(wanted) {
      readAloudController.pause();
      source.value = wanted;
    },
  });
  const lines = computed(
    () =>
      new Map(
        spans.value
          .filter(({ editionId }) => editionId === edition.value)
          .map((span) => [span.sentenceId, inSeconds(span)]),
      ),
  );
  const recorded = (sentenceUid: string) => (reads.value === "original" ? lines.value.get(sentenceUid) : undefined);

  const tracks = computed(() => (pieces.value[0]?.audioTracks ?? []).filter(({ audioUrl }) => isSafe(audioUrl)));
  /** From beginning to end, or on from where she stopped. */
  function playTrack({ trackId, audioUrl, durationMs }: OriginalAudioTrack) {
    const { audioTrackId, audioPositionMs = 0 } = pieces.value[0]!.listening ?? {};
    const isLast = readAloudState.value.track === trackId;
    const from = isLast ? readAloudController.heardTo() : audioTrackId === trackId ? audioPositionMs / 1000 : 0;
    const isOver = from > durationMs / 1000 - 2;
    readAloudController.playWhole({ address: audioUrl, track: trackId }, isOver ? 0 : from);
  }
  return { reads, hasVoice, isRecorded, recorded, editions, edition, tracks, playTrack };
}
export type ChapterRecordings = ReturnType<typeof useRecording>;
