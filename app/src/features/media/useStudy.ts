import type { Program, ProgramLine } from "@velmo/protocol";
import { computed, reactive, ref, watch } from "vue";
import { updateProgramFavorite } from "../../core/calls/media";
import { links, type MediaStudyQuery } from "../../core/links";
import { onSignedIn, whenSignedIn } from "../../core/signedIn";
import { wish } from "../../core/wish";
import { showToast } from "../../platform/dialogs";
import { onHide, onShow, pageQuery } from "../../platform/pages/hooks";
import { navigateTo } from "../../platform/pages/stack";
import { readStored, writeStored } from "../../platform/storage";
import type { LineWord } from "../../study/lineWords";
import { programmePlayer as player } from "../../study/programme";
import type { ReadingFailures } from "../speech";
import { openWord, useTodaysWords } from "../words";
import { createSecondTap } from "./secondTap";
import { useLineReading } from "./useLineReading";
import { useProgramme } from "./useProgramme";
import { useStudyLog } from "./useStudyLog";

/** On the phone, as whoever knows it once knows it for every account. */
const hintGiven = "media-hold-hint";

const rates = [1, 1.25, 1.5, 0.75];

const failures: ReadingFailures = {
  check: ["录音不可用，请检查权限后重试", "录音授权超时，请重试"],
  open: ["录音失败，请检查麦克风权限后重试", "录音启动超时，请检查权限"],
  record: ["录音失败，请检查麦克风权限后重试"],
  score: ["语音评测失败，请重试", "语音评测超时，请重试"],
  read: ["未获得有效评测结果，请重试"],
};

/** What the page of one film or sound programme knows and does. What plays, the app's one player knows. */
export function useStudy(query: MediaStudyQuery = pageQuery<MediaStudyQuery>(), says = failures) {
  const { playing } = player;
  useTodaysWords();
  const { programme, video, lines, isHeld, changeLine, keepLine } = useProgramme(query.id);

  /** Read as a text, in which single lines are said. */
  const isReading = ref(query.mode === "read");
  const isFilm = computed(() => video.value?.mediaType === "video");

  /** `from` is where to begin if she never did, in seconds. */
  async function load(from = 0) {
    await programme.load();
    if (!programme.reply.value) return;
    programme.reply.value.video.positionSecond ||= from;
    note("enter");
    if (!isReading.value && !readStored(hintGiven)) {
      writeStored(hintGiven, true);
      showToast("长按英文单词，可以查词");
    }
    const line = lineWanted();
    if (isHeld() && line === undefined) return;
    player.open(programme.reply.value, { line, plays: !isReading.value });
  }
  /** That of a favourite, if the film still has it. */
  function lineWanted() {
    if (!query.sentenceMd5) return undefined;
    const { sentenceMd5 } = query;
    const line = lines.value.findIndex(
      (one) => one.sentenceIndex === Number(query.sentenceIndex) && one.sentenceMd5 === sentenceMd5,
    );
    if (line >= 0) return line;
    showToast("原收藏字幕已变更，已打开节目");
    return undefined;
  }

  let left = 0;
  onHide(() => (left = playing.time));
  onSignedIn(() => load(left));
  // Another film may have been opened on top of this page.
  onShow(() => programme.reply.value && !isHeld() && player.open(programme.reply.value, { plays: false }));
  // Who goes through a film line by line does something else now; what plays on, or is only heard, is heard on.
  onHide(() => {
    if ((playing.byLine && isFilm.value) || isReading.value) player.pause();
    // No key elsewhere could. Back from her pocket she goes on line by line.
    if (document.visibilityState === "visible" || !isFilm.value) player.endByLine();
  });

  const current = computed(() => lines.value[playing.line]);
  let lookedUpIn: ProgramLine | undefined;
  const note = useStudyLog(video, current, () => lookedUpIn);
  const reading = useLineReading({ current: () => current.value, store: changeLine, says });
  watch(
    () => reading.remark,
    (remark) => remark && showToast(remark),
  );

  const storeHeart = (programme: Program) =>
    wish(programme, "favoriteFlag", programme.favoriteFlag ? 0 : 1, (favoriteFlag) =>
      updateProgramFavorite({ videoId: programme.videoId, favoriteFlag }),
    ).catch(() => showToast("节目收藏更新失败"));

  function keepProgramme() {
    const kept = video.value!;
    return whenSignedIn(() => storeHeart(kept), true);
  }

  /* Taps on a line. */

  const taps = createSecondTap();
  let timeBefore = 0;
  /** It sounds at once. When a second tap says that she means the heart, the film waits where it was. */
  function tapLine(index: number) {
    if (reading.isBusy) return;
    const meant = taps.secondOn(index);
    if (meant !== undefined) {
      player.putBack(timeBefore, playing.byLine ? undefined : meant);
      return keepLine(lines.value[meant]!);
    }
    timeBefore = playing.time;
    player.goTo(index, true);
  }
  function lookUp(word: LineWord, line = current.value) {
    if (reading.isBusy) return;
    lookedUpIn = line;
    player.pause();
    const { lemma, pos, dep } = word.tokens.find((token) => /\p{L}/u.test(token.text)) ?? {};
    openWord(word.word, { lemma, pos, dep });
  }

  const nextRate = () => player.setRate(rates[(rates.indexOf(playing.rate) + 1) % rates.length]!);

  watch(isReading, (reads) => reads && player.pause());

  type Practice = "follow" | "listening";
  function practiceAddress(kind: Practice) {
    const { videoId: id = "", channelId = "" } = video.value ?? {};
    const query = { id, channelId, sentenceId: String(current.value?.sentenceIndex ?? "") };
    return kind === "follow" ? links.followPractice(query) : links.listeningPractice(query);
  }
  function practise(kind: Practice) {
    player.pause();
    return navigateTo(practiceAddress(kind));
  }
  function openKept() {
    player.pause();
    return navigateTo(links.sentenceFavorites({ videoId: video.value!.videoId }));
  }

  /** Heard to its end, and nobody plays it again. */
  const isOver = computed(() => {
    const last = lines.value.at(-1);
    return Boolean(last && isHeld() && !playing.isPlaying && !playing.byLine && playing.time >= last.end);
  });

  return reactive({
    programme,
    isOver,
    video,
    lines,
    current,
    isReading,
    isFilm,
    reading,
    /** What is written on the film. */
    captions: { english: true, chinese: true },
    taps,
    note,
    load,
    keepLine,
    keepProgramme,
    tapLine,
    lookUp,
    nextRate,
    practiceAddress,
    practise,
    openKept,
  });
}
export type Study = ReturnType<typeof useStudy>;
