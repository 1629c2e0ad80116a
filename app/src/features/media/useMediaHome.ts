import { computed, ref } from "vue";
import { getMediaHome } from "../../core/calls/library";
import { contentAddress } from "../../core/contentAddress";
import { links } from "../../core/links";
import { whenSignedIn } from "../../core/signedIn";
import { useLoad } from "../../core/useLoad";
import { canOpen } from "../../platform/pages/stack";
import { readStored, writeStored } from "../../platform/storage";

export type MediaMode = "video" | "gradedBooks" | "reading" | "theme";
const modeKey = "media-study-mode";

/** What the tab offers: a mode without content, or without its page, isn't there. */
export function useMediaHome() {
  const { reply, state, refusal, load } = useLoad(() => getMediaHome(), "mediaHome");
  /** Until the first answer all of them stand there, to be opened when it has come. */
  const has = (type: "READING" | "THEME" | "CHAPTER") =>
    reply.value?.modes.some((mode) => mode.type === type && mode.available) ?? state.value === "loading";

  const modes = computed(() => [
    { name: "video" as const, label: "视听学习" },
    ...(has("CHAPTER") && canOpen(links.chapterBook()) ? [{ name: "gradedBooks" as const, label: "分级阅读" }] : []),
    ...(has("READING") && canOpen(links.article()) ? [{ name: "reading" as const, label: "时文阅读" }] : []),
    ...(has("THEME") && canOpen(links.themeSeries()) ? [{ name: "theme" as const, label: "主题故事" }] : []),
  ]);

  /** What she chose last; it comes back by itself when the server offers it again. */
  const chosen = ref(readStored<MediaMode>(modeKey) ?? "video");
  const mode = computed({
    get: () => modes.value.find(({ name }) => name === chosen.value)?.name ?? "video",
    set: (name) => {
      const choose = () => {
        chosen.value = name;
        writeStored(modeKey, name);
      };
      // Her books are chosen for her, so she has to be known.
      if (name === "gradedBooks") void whenSignedIn(choose);
      else choose();
    },
  });

  const begun = computed(() => reply.value?.continueLearning.filter((item) => canOpen(contentAddress(item))) ?? []);
  return { reply, state, refusal, load, modes, mode, begun };
}
