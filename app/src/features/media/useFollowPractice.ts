import { computed, reactive } from "vue";
import { type MediaPracticeQuery } from "../../core/links";
import { createTaskInteractionTracker } from "../../core/taskInteraction";
import { showToast } from "../../platform/dialogs";
import { onHide, onShow, pageQuery } from "../../platform/pages/hooks";
import { chosenAccent } from "../../study/accent";
import { programmePlayer } from "../../study/programme";
import { spokenParts } from "../../study/spokenParts";
import { useVoice } from "../../study/useVoice";
import { useLinePlace } from "./useLinePlace";
import { useLineReading } from "./useLineReading";
import { useProgramme } from "./useProgramme";

/** Line by line: it is said, she says it, and is told how it was. */
export function useFollowPractice() {
  const { id = "" } = pageQuery<MediaPracticeQuery>();
  const { programme, lines, changeLine } = useProgramme(id);
  const { place, begin } = useLinePlace();
  const current = computed(() => lines.value[place.value]);
  const reading = useLineReading(
    () => current.value,
    changeLine,
    (score) => showToast(`测评 ${score} 分`),
  );
  const voice = useVoice();

  async function hear() {
    programmePlayer.pause();
    // While she listens, the next one comes.
    const { english } = lines.value[place.value + 1] ?? {};
    const said = voice.sayEnglish(current.value!.english);
    if (english) voice.prepare(spokenParts(english, chosenAccent()).map(({ address }) => address));
    await said;
  }
  /** Each line is heard when its turn comes, so that nobody has to look for the key. */
  async function goTo(wanted: number) {
    if (!lines.value[wanted] || wanted === place.value) return;
    if (reading.isBusy) return showToast(reading.status === "evaluating" ? "评测完成后再切换句子" : "请先结束当前录音");
    place.value = wanted;
    await hear();
  }
  async function load() {
    await programme.load();
    if (!lines.value.length) return;
    begin(lines.value);
    voice.ahead({ lines: lines.value.map(({ english }) => ({ text: english })) });
    await hear();
  }

  const tracker = createTaskInteractionTracker("SHADOWING", id, "assessment");
  async function record() {
    tracker.input();
    const before = current.value!.practiceCount;
    await reading.toggle();
    if (current.value!.practiceCount > before) tracker.finish();
  }
  onShow(programmePlayer.pause);
  onHide(tracker.pause);

  return reactive({
    ...{ programme, lines, place, current, reading, load, goTo, record },
    score: computed(() => current.value && reading.scoreOf(current.value)),
    isLast: computed(() => place.value >= lines.value.length - 1),
    isSpeaking: voice.playing,
    /** How much of the line has been said. */
    heard: computed(() => {
      const { at, length } = voice.saidWord.value ?? { at: 0, length: 0 };
      return voice.playing.value ? (at + length) / current.value!.english.length : undefined;
    }),
    hear: () => (voice.playing.value ? voice.stop() : hear()),
  });
}
