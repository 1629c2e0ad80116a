import { breathsIn } from "@velmo/rules";
import { computed, ref, watch } from "vue";
import { onHide, onShow, usePage } from "../../platform/pages/hooks";
import { playSound } from "../../platform/sounds";
import { useVoice } from "../../study/useVoice";
import type { TutorSpeechQueue } from "./speechQueue";

const breathsOf = (text: string) => breathsIn(text).map((breath) => breath.text.trim());
/** The next question waits for what he says, but for no voice that doesn't come. */
const startsWithinMs = 8000;
const isChinese = (text: string) => /[\u4e00-\u9fff]/.test(text);

/** What Gronu says aloud. One thing at a time: whatever speaks next ends what was being said. */
export function useTutorSpeech(maySpeak: () => boolean) {
  const voice = useVoice(undefined, startsWithinMs);
  const page = usePage();
  /** The text that is being said, for its button. */
  const speaking = ref("");
  const readsAloud = ref(true);
  /** The speech about the last answer, as long as the next question waits for it. */
  const reply = ref(0);
  const isReplying = computed(() => reply.value > 0);
  let newest = 0;
  let isShown = true;

  function stop() {
    newest++;
    voice.stop();
    speaking.value = "";
  }
  onShow(() => (isShown = true));
  onHide(() => {
    isShown = false;
    stop();
    reply.value = 0;
  });

  /** Breath by breath: the first one is heard while the server still makes the others. False when somebody else speaks now. */
  async function say(text: string, mine: number) {
    speaking.value = text;
    for (const breath of isChinese(text) ? breathsOf(text) : [text]) {
      const how = await (isChinese(text) ? voice.sayChinese(breath) : voice.sayEnglish(breath));
      if (mine !== newest) return false;
      if (how === "stopped") {
        stop();
        return false;
      }
      if (how === "failed") break;
    }
    speaking.value = "";
    return true;
  }
  const prepare = (texts: readonly string[]) => {
    const chinese = texts.filter(isChinese).flatMap(breathsOf);
    if (chinese.length) voice.ahead({ chinese });
  };

  /** For the button beside a text: says it, or ends it. */
  async function toggle(text: string) {
    const wasSaid = speaking.value === text;
    stop();
    if (wasSaid || !text.trim()) return;
    prepare([text]);
    await say(text, newest);
  }

  /** She looks up a word: he waits until he is asked again. */
  const isCovered = () => page.layers.some(({ show }) => show);
  watch(isCovered, (covers) => covers && stop());

  /** The tone always, the texts while he reads aloud. `isNext`: a new question comes after the reply, and waits for it. */
  async function speak({ tone, texts, questionAt }: TutorSpeechQueue, isNext = false) {
    stop();
    const mine = newest;
    reply.value = 0;
    if (!isShown || isCovered() || !maySpeak()) return;
    if (tone) playSound(tone);
    if (!readsAloud.value) return;
    if (isNext && questionAt > 0) reply.value = mine;
    prepare(texts);
    for (const [at, text] of texts.entries()) {
      if (at === questionAt) reply.value = 0;
      if (!(await say(text, mine))) break;
    }
    if (reply.value === mine) reply.value = 0;
  }

  function toggleReading() {
    readsAloud.value = !readsAloud.value;
    stop();
    reply.value = 0;
  }

  return { speaking, readsAloud, isReplying, stop, toggle, speak, toggleReading };
}
export type TutorSpeech = ReturnType<typeof useTutorSpeech>;
