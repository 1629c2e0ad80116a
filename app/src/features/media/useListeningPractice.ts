/*
 * Plays one programme's sentences as speech, repeated and spaced as the plan says, and tracks
 * where the listener is. Starting, stepping and a changed plan all go through playFrom, which
 * builds a listening programme from the lines, the plan and a point and hands it to the list
 * reader. That programme calls back: says moves place and phase as a line begins, waits marks a
 * gap. The clock and the plan watcher work on the same heard and phase, so a new plan can take up
 * the same point.
 */
import { computed, onScopeDispose, reactive, ref, watch } from "vue";
import { links, type MediaPracticeQuery } from "../../core/links";
import { onSignedIn } from "../../core/signedIn";
import { backgroundAudio } from "../../platform/backgroundAudio";
import { showToast } from "../../platform/dialogs";
import { onHide, onShow, pageQuery } from "../../platform/pages/hooks";
import { navigateTo } from "../../platform/pages/stack";
import { chosenAccent } from "../../study/accent";
import { ahead } from "../../study/ahead";
import { programmePlayer, reportProgress } from "../../study/programme";
import { englishAddress } from "../../study/speechUrl";
import { useListReader } from "../player";
import { listeningProgramme, type ListeningPlan, type ListeningPoint } from "./listening";
import { useLinePlace } from "./useLinePlace";
import { useProgramme } from "./useProgramme";

const tickMs = 50;
const stepBack = 2;

/** Line by line by ear alone, with the phone in a pocket as well. */
export function useListeningPractice() {
  const { id = "" } = pageQuery<MediaPracticeQuery>();
  const { programme, video, lines, keepLine } = useProgramme(id);
  const { place, begin } = useLinePlace();
  const current = computed(() => lines.value[place.value]);

  const plan = reactive<ListeningPlan & { rate: number }>({ passes: 2, interval: "2s", autoNext: true, rate: 1 });
  const phase = ref<"idle" | "loading" | "saying" | "waiting">("idle");
  /** Of the line that is heard, or was last: how often before, how many seconds, and of how many. */
  const heard = reactive({ pass: 0, seconds: 0, length: 0 });

  const reader = useListReader({
    title: "逐句听力",
    counts: ["LISTENING_PRACTICE"],
    current: () => id,
    move: (step) => goTo(place.value + step),
    ended: () => (phase.value = "idle"),
    failed: (event) => event === "audio-skipped" && showToast("句子朗读失败，请重试"),
  });
  const { playing } = reader;

  function says({ place: at, pass, seconds }: ListeningPoint, left: number) {
    // Goes first, as current is computed from place: read before this, it would still give the
    // previous line.
    place.value = at;
    phase.value = "saying";
    Object.assign(heard, { pass, seconds, length: seconds + left });
    const { english, start, sentenceIndex } = current.value!;
    backgroundAudio.setEpname(english);
    // Only pass 0 reports, so with passes at 2 the repeat sends nothing.
    if (!pass) reportProgress({ videoId: id, positionSecond: start, heard: [sentenceIndex] });
  }
  function playFrom(point: ListeningPoint, starts = true) {
    phase.value = "loading";
    Object.assign(heard, { pass: point.pass, seconds: point.seconds });
    const told = {
      sound: ({ english }: { english: string }) => englishAddress(english, chosenAccent()),
      waits() {
        phase.value = "waiting";
        heard.seconds = heard.length;
      },
      says,
    };
    // The plan is copied, so a later change reaches the sound only through the watcher below. The
    // rate goes over as a percentage: 1.25 becomes 125.
    reader.play(listeningProgramme(lines.value, { ...plan }, point, told), 100 * plan.rate, starts);
  }
  const playLine = () => playFrom({ place: place.value, pass: 0, seconds: 0 });

  const ticking = setInterval(() => {
    // Reckoned by the clock, not asked of the reader: at rate 1.5 each 50 ms tick adds 0.075
    // seconds, up to the line's length. Paused or waiting, it stands still.
    if (playing.value && phase.value === "saying")
      heard.seconds = Math.min(heard.length, heard.seconds + (tickMs / 1000) * plan.rate);
  }, tickMs);
  onScopeDispose(() => clearInterval(ticking));

  // What comes next has been made for the old plan already.
  watch(plan, () => {
    if (phase.value === "idle") return;
    const isOver = phase.value === "waiting";
    const { pass, seconds } = heard;
    // With passes at 2, waiting after pass 1 gives 1 + 1 >= 2, so the line is done; after pass 0
    // it goes on with pass 1 from second 0. With passes at 0 no pass is the last.
    const isLastTime = isOver && plan.passes > 0 && pass + 1 >= plan.passes;
    if (isLastTime && (!plan.autoNext || place.value >= lines.value.length - 1)) return stop();
    if (isLastTime) place.value++;
    // In the middle of a line, pass and second stay as they were; playing goes along to tell the
    // reader whether sound was running.
    playFrom(
      { place: place.value, pass: isLastTime ? 0 : pass + (isOver ? 1 : 0), seconds: isOver ? 0 : seconds },
      playing.value,
    );
  });

  function stop() {
    phase.value = "idle";
    Object.assign(heard, { pass: 0, seconds: 0 });
    reader.stop();
  }
  function toggle() {
    if (playing.value) return reader.pause();
    // From idle, or when the reader can't resume, the current line begins again at pass 0.
    if (phase.value === "idle" || !reader.resume()) playLine();
  }
  function goTo(wanted: number) {
    // A step past either end finds no line, so place stays and what is playing goes on.
    if (!lines.value[wanted]) return;
    place.value = wanted;
    playLine();
  }

  async function load() {
    await programme.load();
    if (!lines.value.length) return;
    begin(lines.value);
    ahead({ lines: lines.value.map(({ english }) => ({ text: english })) });
  }
  onSignedIn(load);
  onShow(programmePlayer.pause);
  // A dark screen is no reason to stop; another page is.
  onHide(() => document.visibilityState === "visible" && stop());

  const shows = reactive({ english: true, chinese: false });
  /** One of the two can always be seen. */
  function show(what: Partial<typeof shows>) {
    // Turning english off while chinese is hidden turns chinese on.
    const other = "english" in what ? "chinese" : "english";
    Object.assign(shows, what);
    if (!shows.english && !shows.chinese) shows[other] = true;
  }

  return reactive({
    programme,
    lines,
    place,
    current,
    plan,
    phase,
    heard,
    playing,
    shows,
    show,
    load,
    toggle,
    goTo,
    isLast: computed(() => place.value >= lines.value.length - 1),
    keep: () => keepLine(current.value!),
    /** Between two times, and when all is over, there is nothing to go back in: then from the line's beginning. */
    stepBack: () =>
      playFrom({
        place: place.value,
        pass: 0,
        seconds: phase.value === "saying" ? Math.max(0, heard.seconds - stepBack) : 0,
      }),
    async follow() {
      const { videoId = "", channelId = "" } = video.value ?? {};
      stop();
      await navigateTo(
        links.followPractice({ id: videoId, channelId, sentenceId: String(current.value!.sentenceIndex) }),
      ).catch(() => showToast("跟读练习页面打开失败"));
    },
  });
}
export type ListeningPractice = ReturnType<typeof useListeningPractice>;
