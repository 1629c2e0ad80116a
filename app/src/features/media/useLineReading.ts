import type { ProgramLine, SentenceEvalScore } from "@velmo/protocol";
import { computed, reactive, ref, shallowReactive, watch } from "vue";
import { parseJsonValue } from "../../core/json";
import { showToast } from "../../platform/dialogs";
import { onHide } from "../../platform/pages/hooks";
import { buildFavoritePracticeSave } from "../../study/favoriteSentences";
import { programmePlayer as player } from "../../study/programme";
import { useVoice } from "../../study/useVoice";
import { playableRecording, useReadAloud } from "../speech";
import type { useProgramme } from "./useProgramme";

/** Saying a line oneself: recorded, scored, heard again, and kept with the line. */
export function useLineReading(
  current: () => ProgramLine | undefined,
  changeLine: ReturnType<typeof useProgramme>["changeLine"],
  saved?: (score: number) => void,
) {
  const voice = useVoice();
  /** Read since the page opened, with the recordings that lie on this phone. */
  const fresh = shallowReactive(new Map<number, SentenceEvalScore>());
  const scoreOf = (line: ProgramLine) => fresh.get(line.sentenceIndex) ?? storedScore(line);

  const reading = useReadAloud({
    text: () => current()?.english ?? "",
    isWord: () => false,
    phonetic: () => "",
    keep: () => true,
    scored: (score) => save(current()!, score),
  });
  onHide(reading.giveUp);
  watch(
    () => current()?.sentenceIndex,
    () => reading.clear(),
  );

  async function save(line: ProgramLine, score: SentenceEvalScore) {
    fresh.set(line.sentenceIndex, score);
    const { scoreInfo, scoreDetail, audioUrl } = score;
    const reading = buildFavoritePracticeSave({ scoreInfo, scoreDetail, audioUrl });
    line.practiceCount++;
    line.latestScore = reading.score;
    line.bestScore = Math.max(line.bestScore, reading.score);
    line.scoreInfo = reading.scoreInfo;
    try {
      await changeLine(line, { ...reading, favoriteFlag: line.favoriteFlag });
      saved?.(reading.score);
    } catch {
      showToast("成绩同步失败，已保留本次结果");
    }
  }

  async function toggle() {
    if (reading.recordStatus.value === "recording") return reading.stop();
    player.pause();
    await reading.start();
  }
  const isPlayed = ref(false);
  async function replay() {
    if (isPlayed.value) return voice.stop();
    const score = current() && scoreOf(current()!);
    if (!score) return;
    player.pause();
    isPlayed.value = true;
    try {
      await voice.play(await playableRecording(score.url || score.audioUrl));
    } finally {
      isPlayed.value = false;
    }
  }

  return reactive({
    status: reading.recordStatus,
    levels: reading.levels,
    isBusy: computed(() => reading.recordStatus.value !== "idle"),
    isPlayed,
    scoreOf,
    /** She has read it just now, well or several times. */
    mayGoOn: computed(() => reading.score.value !== undefined && !reading.asksAgain.value),
    /** Too soft, or another text: why there is no score. */
    remark: reading.remark,
    /** Whether she can hear herself. */
    hasRecording: computed(() => {
      const score = current() && scoreOf(current()!);
      return Boolean(score?.url || score?.audioUrl);
    }),
    toggle,
    replay,
  });
}

/** As it was written by whatever page; without its words there is nothing to colour. */
function storedScore({ scoreInfo }: ProgramLine): SentenceEvalScore | undefined {
  const stored = parseJsonValue(scoreInfo) as Partial<SentenceEvalScore> | null;
  if (!stored?.scoreDetail?.length) return undefined;
  return {
    scoreInfo: stored.scoreInfo ?? [],
    scoreDetail: stored.scoreDetail,
    url: "",
    audioUrl: stored.audioUrl ?? "",
  };
}
