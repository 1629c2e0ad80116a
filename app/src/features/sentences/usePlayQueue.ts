/*
 * Feeds a list reader with the passages of the shown sentences and keeps the screen in step with
 * what is heard. `playFrom` hands over a generator that builds each sentence's passages when it
 * gets there and fetches further units as needed. Each sentence's first passage carries
 * `standsAt`, which moves the selection or brings the next unit onto the screen. If the selected
 * sentence drops out of the shown list, playing starts anew at the next one that is left.
 * `hasBegun` and `silent` are shared by all of this, and `stop` ends it.
 */
import type { SentenceRecord } from "@velmo/protocol";
import { computed, reactive, watch } from "vue";
import { getSentenceUnitList, getSystemSentenceUnitList } from "../../core/calls/sentences";
import { showMessageToast } from "../../core/showMessageToast";
import { backgroundAudio } from "../../platform/backgroundAudio";
import { showToast } from "../../platform/dialogs";
import type { Programme } from "../../platform/handsFree/supply";
import { isReachable } from "../../platform/network";
import { openOver } from "../../platform/pages/over";
import { readStored, writeStored } from "../../platform/storage";
import { chosenAccent } from "../../study/accent";
import { plainText } from "../../study/markup";
import { SleepTimerSheet, useListReader } from "../player";
import { passesFamiliarity } from "./familiarity";
import PlaySettings from "./PlaySettings.vue";
import {
  normalizeSentencePlayerConfig,
  sentencePassages,
  sentencePlayerKey,
  type SentencePlayerConfig,
} from "./sentenceSounds";
import type { SentenceBook } from "./useSentenceBook";
import { keyOfSentence, type SentenceList } from "./useSentenceList";

type Unit = { key: string; sentences: readonly SentenceRecord[] };

/** Reads the sentences that are shown, one after another, with the phone in a pocket. `showUnit` follows to the next unit. */
export function usePlayQueue(book: SentenceBook, list: SentenceList, showUnit: (key: string) => Promise<unknown>) {
  const { shown, selectedIndex, current, familiarity } = list;
  const config = reactive(normalizeSentencePlayerConfig(readStored<Partial<SentencePlayerConfig>>(sentencePlayerKey)));
  let hasBegun = false;
  /** How many in a row couldn't be heard. */
  let silent = 0;

  const reader = useListReader({
    title: "磨耳朵-句子",
    counts: ["SENTENCE_STUDY"],
    current: () => current.value?.id,
    move,
    // `silent` is above 0 here only if the last sentence tried couldn't be heard.
    ended() {
      if (silent) showToast("句子暂时无法播放");
      void list.goTo(0);
    },
    broke: showMessageToast,
  });
  const { playing } = reader;

  /** The one whose sentences are on the screen; the one that she has asked for may still be under way. */
  const unitHere = () => book.reply.value?.unit ?? "";
  const placeOf = (sentence: SentenceRecord) =>
    shown.value.findIndex((one) => keyOfSentence(one) === keyOfSentence(sentence));
  // Each `yield` gives back whether the passage was heard.
  async function* programme(from: number): Programme {
    let unit: Unit | undefined = { key: unitHere(), sentences: shown.value };
    let place = from;
    while (unit) {
      const here: Unit = unit;
      for (; place < here.sentences.length; place++) {
        const sentence = here.sentences[place]!;
        const passages = sentencePassages(sentence, config, {
          accent: chosenAccent(),
          chinese: reader.chinese,
          begins: standsAt.bind(undefined, here, sentence),
        });
        // The closing rest and clip are held back, so that a sentence that failed isn't followed
        // by them. One with nothing to say has only this passage and counts as heard.
        const end = passages.pop()!;
        let isHeard = !passages.length;
        // The `yield` must stand first: with `isHeard ||` before it, the readings after the first
        // one heard would be skipped.
        for (const passage of passages) isHeard = (yield passage) || isHeard;
        if (isHeard) yield end;
        silent = isHeard ? 0 : silent + 1;
        // Keeps a looping unit from failing without end: with three sentences, the fourth failure
        // in a row stops it.
        if (silent > here.sentences.length) return;
      }
      place = 0;
      // Going on to the next unit wins over looping. An empty unit must not loop, since it would
      // spin here without ever yielding.
      if (config.unitPlay) unit = await unitAfter(here);
      else if (!config.unitLoopPlay || !here.sentences.length) return;
    }
  }
  /** The next one with something to hear, in the end the same again. */
  async function unitAfter(here: Unit): Promise<Unit | undefined> {
    const keys = book.units.value.map(({ key }) => key);
    const at = keys.indexOf(here.key);
    // Those after this unit, then those before it: from the second of four, the third, fourth and
    // first. A unit that isn't in the list gives -1, and then all are tried once.
    for (const key of [...keys.slice(at + 1), ...keys.slice(0, Math.max(0, at))]) {
      const sentences = (await sentencesOf(key)).filter(({ type }) => passesFamiliarity(type, familiarity.value));
      if (sentences.length) return { key, sentences };
    }
    return here.sentences.length ? here : undefined;
  }
  async function sentencesOf(unitId: string) {
    const read = book.isPrinted ? getSystemSentenceUnitList : getSentenceUnitList;
    return (await reader.patiently(() => read({ bookId: book.bookId, unitId, userNo: book.userNo }))).sentences;
  }
  async function standsAt({ key, sentences }: Unit, sentence: SentenceRecord) {
    backgroundAudio.setEpname(plainText(sentence.enContent));
    // Without a network it is shown with one of the next.
    if (key !== unitHere() && (await isReachable())) await showUnit(key);
    // Asked again after the waiting: the unit may not have come, or playing may have been stopped.
    if (key !== unitHere() || !hasBegun) return;
    const place = placeOf(sentence);
    if (place < 0) playFrom(placeAfter(sentence, sentences), playing.value);
    else await list.goTo(place);
  }
  /** Where it goes on when a sentence isn't shown any more, as she knows it now. */
  function placeAfter(gone: SentenceRecord, among: readonly SentenceRecord[]) {
    // `gone` is found by identity, so it must be an object out of `among`.
    const next = among.slice(among.indexOf(gone) + 1).find((one) => placeOf(one) >= 0);
    // With none left, the place behind the last one makes the programme go straight on to what
    // follows the unit.
    return next ? placeOf(next) : shown.value.length;
  }
  watch(shown, (_, before) => {
    // Looked up in the old list, because the new one may no longer have it.
    const current = before.find((one) => keyOfSentence(one) === list.selected.value);
    if (!current || placeOf(current) >= 0) return;
    const place = placeAfter(current, before);
    const next = shown.value[place];
    list.selected.value = next ? keyOfSentence(next) : "";
    if (playing.value) playFrom(place);
  });

  function playFrom(place: number, starts = true) {
    hasBegun = true;
    silent = 0;
    reader.play(programme(place), config.playSpeed, starts);
  }
  // Going on after a pause builds a new programme, so the selected sentence is read from its
  // beginning.
  function toggle() {
    if (playing.value) return reader.pause();
    if (!shown.value.length) return showToast("没有句子");
    playFrom(selectedIndex.value);
  }
  function move(step: 1 | -1) {
    const place = selectedIndex.value + step;
    if (place < 0) return showToast("已经是第一句");
    if (place >= shown.value.length) return showToast("已经是最后一句");
    void list.goTo(place);
    // Before anything has been played, only the selection moves; after a pause, `starts` is false.
    if (hasBegun) playFrom(place, playing.value);
  }
  /** For whatever else the learner wants to hear, or do with the list. */
  function stop() {
    reader.sleepIn(0);
    if (hasBegun) reader.stop();
    // A `standsAt` that still waits for its unit sees this and leaves the list alone.
    hasBegun = false;
  }

  return {
    playing,
    sleepAt: reader.sleepAt,
    /** 1 is as people talk. */
    speed: computed(() => config.playSpeed / 100),
    isEmpty: computed(() => !shown.value.length),
    isFirst: computed(() => selectedIndex.value === 0),
    isLast: computed(() => selectedIndex.value >= shown.value.length - 1),
    toggle,
    move,
    stop,
    openTimer: () => openOver(SleepTimerSheet, () => ({ onChoose: reader.sleepIn })),
    openSettings: () =>
      openOver(
        PlaySettings,
        () => ({ modelValue: config }),
        () => {
          // Written into the same reactive object, which the programme reads as it goes along.
          Object.assign(config, normalizeSentencePlayerConfig(config));
          writeStored(sentencePlayerKey, config);
          stop();
          void list.goTo(0);
        },
      ),
  };
}
