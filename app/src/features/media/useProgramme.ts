import type { Body, ProgramLine } from "@velmo/protocol";
import { computed, onScopeDispose } from "vue";
import { appEvents } from "../../core/appEvents";
import { changeProgramLine, getProgram } from "../../core/calls/media";
import { whenSignedIn } from "../../core/signedIn";
import { useLoad } from "../../core/useLoad";
import { wish } from "../../core/wish";
import { showToast } from "../../platform/dialogs";
import { isSample, programmePlayer, progressSent } from "../../study/programme";
import { keepSampleLine, openSample } from "./sample";

type NamedLine = Pick<ProgramLine, "sentenceMd5" | "sentenceIndex" | "english" | "chinese">;

/** A film or sound programme with its lines, whatever a page does with them. */
export function useProgramme(id = "") {
  const { playing } = programmePlayer;
  /** It is the one that plays, or lies paused. */
  const isHeld = () => playing.programme?.video.videoId === (video.value?.videoId ?? id);
  const programme = useLoad(async () => {
    if (isHeld()) return playing.programme!; // what is done to its lines here is seen there
    if (isSample(id)) return openSample(id);
    await progressSent();
    return getProgram({ videoId: id });
  });
  const video = computed(() => programme.reply.value?.video);
  const lines = computed(() => programme.reply.value?.sentences ?? []);

  const nameOf = ({ sentenceMd5, sentenceIndex, english: sentence, chinese: sentenceCn }: NamedLine) => {
    const { videoId, channelId } = video.value!;
    return { videoId, channelId, sentenceMd5, sentenceIndex, sentence, sentenceCn };
  };

  type Change = Partial<Extract<Body<"/kq/seed/youtube/sentence/relation/update">, { sentence: string }>>;
  /** Only the server's own programmes have a place there for what she does with their lines. */
  const changeLine = (line: NamedLine, change: Change) =>
    isSample(id) ? Promise.resolve() : changeProgramLine({ ...nameOf(line), ...change });

  const storeHeart = (line: ProgramLine, name: ReturnType<typeof nameOf>) =>
    wish(line, "favoriteFlag", line.favoriteFlag ? 0 : 1, async (favoriteFlag) => {
      if (isSample(id)) await keepSampleLine(line, favoriteFlag === 1);
      else await changeProgramLine({ ...name, favoriteFlag });
      const { videoId, sentenceMd5, sentenceIndex } = name;
      appEvents.emit("youtube-sentence-favorite-changed", { videoId, sentenceMd5, sentenceIndex, favoriteFlag });
      showToast(favoriteFlag ? "已收藏" : "已取消");
    }).catch(() => showToast("收藏更新失败，请重试"));
  function keepLine(line: ProgramLine) {
    const name = nameOf(line); // once somebody has signed in, the page has to load anew
    return whenSignedIn(() => storeHeart(line, name), true);
  }
  onScopeDispose(
    appEvents.on("youtube-sentence-favorite-changed", ({ videoId, sentenceMd5, sentenceIndex, favoriteFlag }) => {
      if (videoId !== video.value?.videoId) return;
      const line = lines.value.find((one) => one.sentenceIndex === sentenceIndex && one.sentenceMd5 === sentenceMd5);
      if (line) line.favoriteFlag = favoriteFlag ? 1 : 0;
    }),
  );

  return { programme, video, lines, isHeld, changeLine, keepLine };
}
