import type { CheckInDay, SentenceRecord } from "@velmo/protocol";
import { computed, ref, shallowRef, watch } from "vue";
import { getSentenceReport } from "../../core/calls/sentences";
import { getCheckInMonth, getUsage } from "../../core/calls/study";
import { noteMistake } from "../../core/mistakes";
import { useLoad } from "../../core/useLoad";
import { playSound } from "../../platform/sounds";
import { reviewLabel, studyLabel } from "../../study/checkIn";
import { plainText } from "../../study/markup";
import { useVoice } from "../../study/useVoice";
import { playableRecording } from "../speech";
import { minutesOf } from "./studyMinutes";

const months = [
  "January 🥶",
  "February ❤️",
  "March 🍀",
  "April 🌧️",
  "May 🌸",
  "June ☀️",
  "July 🎆",
  "August 🏖️",
  "September 🍂",
  "October 🎃",
  "November 🦃",
  "December 🎄",
];

/** A month of somebody's study, and one day of it. `userNo` "" is the learner herself. */
export function useStudyReport(userNo: string) {
  let wanted: string | undefined;
  const { reply: month, state, refusal, load } = useLoad(() => getCheckInMonth({ userNo, dateTag: wanted }));
  const day = shallowRef<CheckInDay>();
  const section = ref<"new" | "review" | "sentences">("new");
  const sentences = useLoad(() => getSentenceReport({ userNo, dateTag: day.value!.dateTag }));
  /** How long she was at what on that day. The calendar needn't wait for it, and is whole without it. */
  const usage = useLoad(async () => {
    const [, year, month, date] = /^(\d{4})(\d\d)(\d\d)$/.exec(day.value!.dateTag)!;
    return getUsage({ userNo, day: `${year}-${month}-${date}` });
  });
  const minutes = computed(() => minutesOf(usage.reply.value?.list ?? []));
  const voice = useVoice();

  function selectDay(chosen: CheckInDay | undefined) {
    voice.stop();
    day.value = chosen;
    // A day of reviews alone opens on them.
    section.value = chosen?.reviewWords.length && !chosen.studyWords.length ? "review" : "new";
    sentences.reply.value = usage.reply.value = undefined;
    if (chosen) usage.load().catch(noteMistake);
    return chosen && sentences.load();
  }
  watch(month, (shown) => selectDay(shown?.list.find(({ current }) => current)));

  /** Which way the calendar is turned: 1 forward. */
  const direction = ref(0);
  function turn(to: 1 | -1) {
    playSound("page");
    direction.value = to;
    wanted = to > 0 ? month.value!.nextMonth : month.value!.preMonth;
    return load();
  }
  const label = computed(() => {
    const number = Number(month.value?.list[0]?.dateTag.slice(4, 6));
    return number ? `🎉 ${number} 月 ${months[number - 1]}` : "";
  });

  const words = computed(() => (section.value === "new" ? day.value?.studyWords : day.value?.reviewWords) ?? []);
  // A recording is for its speaker's ears alone.
  const said = computed(() =>
    sentences.reply.value?.sentences.map((sentence) =>
      userNo && sentence.scoreInfo ? { ...sentence, scoreInfo: { ...sentence.scoreInfo, audioUrl: "" } } : sentence,
    ),
  );
  const sections = computed(() => [
    { value: "new" as const, label: studyLabel(day.value) },
    { value: "review" as const, label: reviewLabel(day.value) },
    { value: "sentences" as const, label: said.value ? `句子 ${said.value.length}` : "句子" },
  ]);

  return {
    month,
    state,
    refusal,
    load,
    turn,
    direction,
    label,
    day,
    selectDay,
    section,
    sections,
    words,
    said,
    sentences,
    minutes,
    play: ({ enContent }: SentenceRecord) => voice.sayEnglish(plainText(enContent)),
    playRecording: async ({ scoreInfo }: SentenceRecord) =>
      voice.play(await playableRecording(scoreInfo?.audioUrl ?? "")),
  };
}
