import type { ProgramLine, SentenceEvalScore } from "@velmo/protocol";
import { computed, onScopeDispose, reactive, ref, shallowReactive, watch } from "vue";
import { parseJsonValue } from "../../core/json";
import { noteMistake } from "../../core/mistakes";
import { hasToken } from "../../core/session";
import { whenSignedIn } from "../../core/signedIn";
import { showToast } from "../../platform/dialogs";
import { whenReachable } from "../../platform/network";
import { onHide } from "../../platform/pages/hooks";
import type { Recording } from "../../platform/recorder";
import { buildFavoritePracticeSave } from "../../study/favoriteSentences";
import { programmePlayer as player } from "../../study/programme";
import { useVoice } from "../../study/useVoice";
import { playableRecording, useReadAloud, type ReadingFailures } from "../speech";

/** A line to say after somebody, with what is known of her readings. */
export type SpokenLine = Pick<
  ProgramLine,
  "english" | "sentenceIndex" | "practiceCount" | "latestScore" | "bestScore" | "scoreInfo"
>;
export type LinePractice = Omit<ReturnType<typeof buildFavoritePracticeSave>, "favoriteFlag"> & {
  analyticsTaskId?: string;
};

const againMs = 5000;

type Options<Line> = {
  current: () => Line | undefined;
  /** Keeps a reading with its line. */
  store: (line: Line, practice: LinePractice) => Promise<unknown>;
  saved?: (score: number) => void;
  says?: ReadingFailures;
};

/** Saying a line oneself: recorded, scored, heard again, and kept with the line. */
export function useLineReading<Line extends SpokenLine>({ current, store, saved, says }: Options<Line>) {
  const voice = useVoice();
  /** Read since the page opened, with the recordings that lie on this phone, by what is stored: another page may have a newer one. */
  const fresh = shallowReactive(new Map<string, SentenceEvalScore>());
  const scoreOf = (line: SpokenLine) => fresh.get(line.scoreInfo) ?? storedScore(line);
  /** Her newest recording of each line, also one that couldn't be scored. She may come back to any of them. */
  const takes = shallowReactive(new Map<number, Recording>());
  onScopeDispose(() => takes.forEach(({ forget }) => forget()));
  const addressOf = (line: SpokenLine | undefined) =>
    line && (takes.get(line.sentenceIndex)?.address ?? (scoreOf(line)?.url || scoreOf(line)?.audioUrl));

  const reading = useReadAloud({
    text: () => current()?.english ?? "",
    isWord: () => false,
    phonetic: () => "",
    keep: () => true,
    recorded(take) {
      const { sentenceIndex } = current()!;
      takes.get(sentenceIndex)?.forget();
      takes.set(sentenceIndex, take);
    },
    says,
    scored: (score) => save(current()!, score),
  });
  onHide(reading.giveUp);
  watch(
    () => current()?.sentenceIndex,
    () => reading.clear(),
  );

  async function save(line: Line, score: SentenceEvalScore) {
    const { scoreInfo, scoreDetail, audioUrl } = score;
    const seconds = takes.get(line.sentenceIndex)?.seconds;
    const { favoriteFlag: _, ...reading } = buildFavoritePracticeSave({ scoreInfo, scoreDetail, seconds, audioUrl });
    fresh.set(reading.scoreInfo, score);
    line.practiceCount++;
    line.latestScore = reading.score;
    line.bestScore = Math.max(line.bestScore, reading.score);
    line.scoreInfo = reading.scoreInfo;
    try {
      await store(line, reading);
      saved?.(reading.score);
    } catch (error) {
      noteMistake(error);
      showToast("成绩同步失败，已保留本次结果");
      // Once more when the server can be reached, unless she has read the line again by then.
      const isNewest = () => line.scoreInfo === reading.scoreInfo;
      setTimeout(
        () =>
          void whenReachable(isNewest)
            .then(() => isNewest() && store(line, reading))
            .catch(noteMistake),
        againMs,
      );
    }
  }

  async function toggle() {
    if (reading.recordStatus.value === "recording") return reading.stop();
    player.pause();
    // Her readings are kept, so she has to be known; then the line is there again.
    await (hasToken() ? reading.start() : whenSignedIn(() => undefined));
  }
  const isPlayed = ref(false);
  async function replay(line: SpokenLine | undefined = current()) {
    if (isPlayed.value) return voice.stop();
    if (!line || reading.recordStatus.value !== "idle") return;
    const address = addressOf(line);
    if (!address) return showToast("当前句暂无可回放录音");
    player.pause();
    isPlayed.value = true;
    try {
      if ((await voice.tryPlaying(await playableRecording(address))) === "failed") throw new Error("nothing was heard");
    } catch {
      showToast("录音播放失败，请重试");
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
    failedAt: reading.failedAt,
    /** Whether she can hear herself. */
    hasRecording: computed(() => Boolean(addressOf(current()))),
    toggle,
    replay,
  });
}

const storedScores = new Map<string, SentenceEvalScore | undefined>();
/** Read once: a list asks for all of its lines each time that the next one is heard. */
function storedScore({ scoreInfo }: SpokenLine) {
  if (!storedScores.has(scoreInfo)) storedScores.set(scoreInfo, scoreIn(scoreInfo));
  return storedScores.get(scoreInfo);
}
/** As it was written by whatever page; without its words there is nothing to colour. */
function scoreIn(scoreInfo: string): SentenceEvalScore | undefined {
  const stored = parseJsonValue(scoreInfo) as Partial<SentenceEvalScore> | null;
  if (!stored?.scoreDetail?.length) return undefined;
  return {
    scoreInfo: stored.scoreInfo ?? [],
    scoreDetail: stored.scoreDetail,
    url: "",
    audioUrl: stored.audioUrl ?? "",
  };
}
