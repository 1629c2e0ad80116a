import { computed, ref, shallowRef, watch, type Ref } from "vue";
import { showToast } from "../../../platform/dialogs";
import { onHide, onShow } from "../../../platform/pages/hooks";
import type { LineWord } from "../../../study/lineWords";
import { programmePlayer } from "../../../study/programme";
import { readAloudController as voice, readAloudState, type ReadAloudMode } from "../../../study/readAloud";
import { openWord, useTodaysWords } from "../../words";
import { favour, record } from "./lineDeeds";
import { linesInSight } from "./linesInSight";
import { followsVoice, playMode, showsChinese as keptChoice, speed } from "./readerSettings";
import { explainedAt, type ReaderLine, type ReaderText } from "./readerText";
import { useReaderScroll } from "./useReaderScroll";
import { useReadingTime } from "./useReadingTime";
import { useSaidWord } from "./useSaidWord";

/** What a learner can do with a text: tap a line, a word, a phrase; hear it; read it aloud herself. */
export function useReader(
  text: Readonly<Ref<ReaderText | undefined>>,
  scroller: Readonly<Ref<HTMLElement | null>>,
  mode: Readonly<Ref<ReadAloudMode>> = playMode,
  showsChinese: Readonly<Ref<boolean>> = keptChoice,
) {
  useTodaysWords();
  const lines = computed(() => text.value?.paragraphs.flatMap((paragraph) => paragraph.lines) ?? []);
  const lineOf = (sentenceUid: string) => lines.value.find((line) => line.sentenceUid === sentenceUid);

  /* What she has tapped */

  /** The line whose tools are open. */
  const selected = ref("");
  /** Where the voice begins when she taps "play". */
  const startsAt = ref("");
  const picked = shallowRef<{ sentenceUid: string; place: number }>();
  const phrase = ref("");
  /** Lines whose Chinese is shown the other way than that of all. */
  const exceptions = shallowRef<ReadonlySet<string>>(new Set());
  const showsChineseOf = (sentenceUid: string) => showsChinese.value !== exceptions.value.has(sentenceUid);
  watch(showsChinese, () => (exceptions.value = new Set()));

  function select(sentenceUid: string) {
    startsAt.value = sentenceUid;
    scroll.leaveAlone();
    if (selected.value === sentenceUid) return;
    phrase.value = "";
    scroll.letGo();
    void scroll.inPlace(sentenceUid, () => (selected.value = sentenceUid));
  }
  function tapLine(sentenceUid: string) {
    picked.value = undefined;
    select(sentenceUid);
  }
  /** She has gone on to another place: there the voice begins, and nothing is open any more. */
  function beginAt(sentenceUid: string) {
    [startsAt.value, selected.value, phrase.value, picked.value] = [sentenceUid, "", "", undefined];
  }
  /** The first tap picks a word, the second one looks it up. */
  function tapWord(line: ReaderLine, word: LineWord, place: number) {
    const { sentenceUid } = line;
    if (picked.value?.place === place && picked.value.sentenceUid === sentenceUid) {
      voice.pause();
      const { lemma, pos, dep } = word.tokens.find((token) => /\p{L}/u.test(token.text)) ?? {};
      openWord(word.word, { lemma, pos, dep, explained: explainedAt(line, word.start, word.end) });
      return;
    }
    picked.value = { sentenceUid, place };
    select(sentenceUid);
  }
  function tapPhrase(lemma: string, meaningZh: string) {
    voice.pause();
    phrase.value = lemma;
    openWord(lemma, { explained: { lemma, meaningZh } });
  }
  function translate(sentenceUid: string) {
    const others = new Set(exceptions.value);
    if (!others.delete(sentenceUid)) others.add(sentenceUid);
    scroll.letGo();
    void scroll.inPlace(sentenceUid, () => (exceptions.value = others));
  }
  /* The voice */

  const isOurs = computed(() => !!text.value && readAloudState.value.key === text.value.key);
  const isReady = computed(() => isOurs.value && readAloudState.value.total > 0);
  const playing = computed(() => isReady.value && ["playing", "loading"].includes(readAloudState.value.status));
  /** The line that is read, or with which it will begin. */
  const position = computed(() => {
    const waits = !playing.value && startsAt.value !== "";
    const sentenceUid = waits ? startsAt.value : readAloudState.value.sentenceUid;
    return { sentenceUid, index: lines.value.findIndex((line) => line.sentenceUid === sentenceUid) };
  });

  function play(sentenceUid = startsAt.value || undefined) {
    scroll.letGo();
    startsAt.value = "";
    voice.play(sentenceUid);
  }
  /** The line that was heard last is hers now, with its tools; there the voice goes on. */
  function rest() {
    const { sentenceUid } = readAloudState.value;
    voice.pause();
    if (!lineOf(sentenceUid)) return;
    tapLine(sentenceUid);
    startsAt.value = "";
  }
  const playOrPause = () => (playing.value ? rest() : play());
  const isRead = (sentenceUid: string) => playing.value && readAloudState.value.sentenceUid === sentenceUid;
  const hear = ({ sentenceUid }: ReaderLine) => (isRead(sentenceUid) ? rest() : play(sentenceUid));

  function step(by: number) {
    if (!playing.value && startsAt.value) voice.select(startsAt.value);
    startsAt.value = "";
    if (voice.move(by)) locate();
  }
  /** Back to the line that is read, wherever she has scrolled. */
  function locate() {
    scroll.stopResting();
    scroll.letGo();
    picked.value = undefined;
    phrase.value = "";
    const { sentenceUid } = position.value;
    selected.value = playing.value ? "" : sentenceUid;
    scroll.goTo(sentenceUid);
  }

  const said = useSaidWord(playing, lineOf);
  // Here nothing could stop a film that went on in the small player.
  onShow(programmePlayer.pause);

  let isVisible = true;
  let leftAt: string | undefined;
  onShow(() => {
    isVisible = true;
    if (hasGoneOn()) scroll.goTo(readAloudState.value.sentenceUid, { gently: true });
    else follow();
  });
  onHide(() => {
    isVisible = false;
    leftAt = readAloudState.value.sentenceUid;
  });
  /** She has heard more of the text with the phone in her pocket, or on another page. */
  const hasGoneOn = () =>
    followsVoice.value && isOurs.value && leftAt !== undefined && readAloudState.value.sentenceUid !== leftAt;
  function follow() {
    if (playing.value && followsVoice.value && isVisible)
      scroll.goTo(readAloudState.value.sentenceUid, { gently: true });
  }
  const scroll = useReaderScroll(scroller, follow);
  watch(
    () => playing.value && readAloudState.value.sentenceUid,
    (sentenceUid) => {
      if (!sentenceUid) return;
      scroll.letGo();
      follow();
    },
  );
  watch(followsVoice, (isOn) => isOn && isReady.value && locate());
  watch(
    () => isOurs.value && readAloudState.value.status === "error",
    (hasFailed) => hasFailed && isVisible && showToast(text.value?.voiceFailure?.() ?? "朗读失败，请点击播放重试"),
  );
  watch(mode, voice.setMode);
  watch(speed, voice.setRate, { immediate: true });

  function handToVoice(of: ReaderText, sentenceUid: string) {
    const { key, title, cover, address, analytics, more, recorded } = of;
    const savePlace = (line: string) =>
      of.saveProgress({ sentenceUid: line, percent: 0, seconds: 0, completed: false });
    const about = { key, title, cover, address, analytics };
    voice.prepare({ ...about, lines: lines.value, more, recorded, savePlace }, sentenceUid);
    voice.setMode(mode.value);
  }
  let lastRead = "";
  watch(
    () => isOurs.value && readAloudState.value.sentenceUid,
    (sentenceUid) => (lastRead = sentenceUid || lastRead),
  );
  // Another text was opened over this one, or a kept sentence was heard: afterwards the voice is here again.
  const takeBack = () => text.value && !isOurs.value && isVisible && handToVoice(text.value, lastRead);
  onShow(takeBack);
  watch(isOurs, takeBack);

  /* The text */

  /** Where she finds herself the next time. Who has come to the end keeps the one that she chose. */
  const place = shallowRef("");
  function findPlace() {
    const line = selected.value || position.value.sentenceUid;
    const isOver = scroll.percent.value === 100;
    place.value = (!isOver && linesInSight(scroller.value, line)?.at) || line;
  }
  watch([scroll.percent, selected, position], findPlace, { immediate: true });
  const time = useReadingTime(text, {
    percent: scroll.percent,
    sentenceUid: () => (playing.value ? readAloudState.value.sentenceUid : place.value),
  });

  watch(
    () => text.value?.key,
    () => {
      const of = text.value;
      [selected.value, startsAt.value, phrase.value, picked.value] = ["", "", "", undefined];
      if (!of) return;
      const isGoingOn = readAloudState.value.active && isOurs.value;
      const asked = isGoingOn && !of.isAsked ? readAloudState.value.sentenceUid : of.openAt;
      const opening = asked && lineOf(asked) ? asked : "";
      handToVoice(of, opening);
      if (opening && (of.isAsked || of.marksPlace)) selected.value = opening;
      // Who has come no further than the first line finds the text's name above it.
      if (opening && (of.isAsked || opening !== lines.value[0]!.sentenceUid)) void scroll.openAt(opening);
    },
    { immediate: true },
  );

  return {
    lines,
    selected,
    picked,
    phrase,
    showsChinese,
    showsChineseOf,
    tapLine,
    beginAt,
    tapWord,
    tapPhrase,
    translate,
    favour: (line: ReaderLine) => favour(text.value!, line),
    record(line: ReaderLine) {
      voice.pause();
      record(text.value!, line);
    },
    isReady,
    playing,
    position,
    said,
    playOrPause,
    isRead,
    hasGoneOn,
    hear,
    step,
    locate,
    pause: voice.pause,
    scroll,
    time,
  };
}
export type Reader = ReturnType<typeof useReader>;
