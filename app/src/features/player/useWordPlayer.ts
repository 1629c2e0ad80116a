import { meaningOf } from "@velmo/rules";
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from "vue";
import { trackEvent } from "../../core/analytics";
import { useAppSettingStore } from "../../core/appSetting";
import { getBookUnitDetail } from "../../core/calls/books";
import { getWordDetailsV2, getWordInfo } from "../../core/calls/words";
import type { WordPlayerQuery } from "../../core/links";
import { createPlaybackSampler } from "../../core/playbackSampler";
import { showMessageToast } from "../../core/showMessageToast";
import { useLoad } from "../../core/useLoad";
import { backgroundAudio } from "../../platform/backgroundAudio";
import { showToast } from "../../platform/dialogs";
import { createHandsFree, type Programme } from "../../platform/handsFree/handsFree";
import { isReachable, whenReachable } from "../../platform/network";
import { onShow, onUnload } from "../../platform/pages/hooks";
import { remember } from "../../platform/remember";
import { writeStored } from "../../platform/storage";
import { chosenAccent } from "../../study/accent";
import { plainText } from "../../study/markup";
import { getChineseSpeechUrl } from "../../study/speechUrl";
import { marksRead } from "../words";
import { lockScreenOf, lostNetwork } from "./lockScreen";
import { normalizePlayerConfig, playerConfigKey, readPlayerConfig } from "./playerConfig";
import { readPlayerStart } from "./playerStart";
import { createWordBatches, type WordBatches } from "./wordBatches";
import { wordSounds, type PlayedWord } from "./wordSounds";

type Unit = { id: number; name: string };
/** What is played: the words of a list, or of a book's unit, after which the next one follows. */
type List = { words: WordBatches; unitId?: number; units: Unit[] };

const betweenPassesMs = 700;
/** None of the word's sounds has been heard yet. */
const noneYet = -1;

/** Words to listen to, one after another, with the phone in a pocket. */
export function useWordPlayer(query: WordPlayerQuery) {
  const setting = useAppSettingStore();
  const config = reactive(readPlayerConfig());
  const start = readPlayerStart(query);
  const { bookId } = start;

  const list = shallowRef<List>({ words: batches([]), units: [] });
  const position = ref(0);
  const word = shallowRef<PlayedWord>();
  /** The sound that is heard, by its place in the word. */
  const lit = ref<number>();
  let closed = false;

  function warn(event: string, reason: unknown, address = "") {
    const { words } = list.value;
    console.warn("[word-player]", {
      event,
      index: position.value,
      wordId: words.ids[position.value] ?? "",
      audioHost: address.startsWith("/") ? "local" : address && (URL.parse(address)?.host ?? "invalid"),
      reason: String(reason instanceof Error ? reason.message : (reason ?? "unknown")).slice(0, 160),
    });
  }
  function batches(ids: readonly string[]): WordBatches {
    return createWordBatches(ids, {
      async ask(wanted) {
        const { list } = await getWordDetailsV2({ wordIds: wanted.join("|"), review: 0 });
        marksRead(list);
        return list;
      },
      isReachable,
      whenReachable: () => whenReachable(() => !closed),
      warn: (event, _, reason) => warn(event, reason),
    });
  }

  /* What is heard */

  const sampler = createPlaybackSampler("PORTABLE_LISTENING", "playback");
  /** One question after the other: the first word isn't kept waiting by those that follow. */
  let asked: Promise<unknown> = Promise.resolve();
  const chinese = remember((text: string) => {
    const address = asked.then(() => getChineseSpeechUrl(text));
    asked = address.catch(() => undefined);
    return address;
  }, 100);
  const handsFree = createHandsFree({
    previous: () => void move(-1)?.catch(failed),
    next: () => void move(1)?.catch(failed),
    heard: (seconds, rate) => word.value && sampler.sample(word.value.id, seconds, rate),
    failed(event, address, reason) {
      warn(event, reason, address);
      if (word.value)
        trackEvent("operation_failed", "PORTABLE_LISTENING", {
          contentId: String(word.value.id),
          errorCode: "AUDIO_PLAYBACK_FAILED",
        });
    },
    ended: () => showToast("当前单词列表暂时无法播放"),
    broke: failed,
    ...lostNetwork,
  });
  const { playing } = handsFree;
  function failed(error: unknown) {
    warn("queue-advance-failed", error);
    showMessageToast(error);
  }
  watch(playing, (isOn) => isOn || sampler.pause());

  /** The words from there on, over and over. It runs ahead of the ear; what is shown changes when a word is heard. */
  async function* programme(from: number, begun: List | Promise<List>): Programme {
    let here = await begun;
    let note = "";
    let silent = 0;
    let silentUnits = 0;
    let hasSkipped = false;
    for (let at = from; silent < here.words.length && silentUnits <= here.units.length;) {
      const next = await here.words.at(at);
      let isHeard = false;
      if (next) {
        const begins = standsAt.bind(undefined, here, at, next, note, hasSkipped);
        for (let pass = 0; pass < Math.max(1, config.playTimes); pass++) {
          const pieces = wordSounds(next, {
            config,
            accent: chosenAccent(),
            short: setting.simpleTrans,
            chinese: chinese.get,
            lights: (sound) => (lit.value = sound),
          });
          pieces.unshift({ restMs: pass ? betweenPassesMs : config.intervalTime, begins: () => (lit.value = noneYet) });
          if (!(yield { pieces, ...(pass === 0 && { begins }) })) break;
          isHeard = true;
        }
      }
      hasSkipped = !isHeard;
      if (isHeard) {
        silent = silentUnits = 0;
        note = "";
      } else silent++;
      if (++at < here.words.length) continue;
      at = 0;
      if (here.unitId === undefined) note = "马上开始第二遍💪";
      else {
        note = "马上开始下个单元🍄";
        silent = 0;
        do {
          here = await unitAfter(here);
          silentUnits++;
        } while (!here.words.length && silentUnits <= here.units.length);
      }
    }
  }
  let toldOfSkipping: WordBatches | undefined;
  function standsAt(here: List, at: number, heard: PlayedWord, note: string, hasSkipped: boolean) {
    if (note) showToast(note);
    if (hasSkipped && toldOfSkipping !== here.words) {
      toldOfSkipping = here.words;
      showToast("已跳过暂时无法播放的单词");
    }
    list.value = here;
    position.value = at;
    show(heard);
  }
  function show(shown: PlayedWord) {
    word.value = shown;
    lit.value = undefined;
    backgroundAudio.setEpname([shown.word, ...meaningOf(shown, setting.simpleTrans).map(plainText)].join(" "));
    list.value.words.standAt(position.value);
  }

  /* Units */

  async function askUnit(unit: number | string | undefined): Promise<List> {
    const {
      list: entries,
      units,
      unitName,
    } = await getBookUnitDetail({
      bookId,
      ...(unit !== undefined && { unitName: String(unit) }),
      ...(typeof unit === "number" && { tagId: unit }),
    });
    return { words: batches(entries.map(({ wordId }) => String(wordId))), units, unitId: Number(unitName) };
  }
  async function unitAfter({ units, unitId }: List): Promise<List> {
    const at = units.findIndex(({ id }) => id === unitId);
    const wanted = units[(at + 1) % units.length]!.id;
    for (;;) {
      try {
        return await askUnit(wanted);
      } catch (error) {
        if (await isReachable()) throw error;
        await whenReachable(() => !closed);
      }
    }
  }

  /* What the learner does */

  let newest = 0;
  /** Begins with a word of the list, and shows it at once. */
  async function playFrom(at: number, starts = true, asked: List | Promise<List> = list.value) {
    const mine = ++newest;
    handsFree.play(programme(at, asked), config.playSpeed / 100, starts);
    const there = await asked;
    if (mine !== newest) return;
    list.value = there;
    position.value = at;
    lit.value = noneYet;
    if (!there.words.length) return;
    const first = await there.words.at(at);
    if (mine === newest && first && position.value === at && there === list.value) show(first);
  }
  function toggle() {
    if (playing.value) return handsFree.pause();
    nameOnLockScreen();
    if (!handsFree.resume()) {
      list.value.words.forgive();
      void playFrom(position.value);
    }
  }
  function move(step: 1 | -1) {
    const { words, unitId } = list.value;
    const at = position.value + step;
    if (!words.length) return undefined;
    if (at < 0) showToast("已经是第一个😄");
    if (at < words.length) return playFrom(Math.max(0, at), playing.value);
    if (unitId === undefined) {
      showToast("马上开始第二遍💪");
      return playFrom(0, playing.value);
    }
    showToast("马上开始下个单元🍄");
    return playFrom(0, playing.value, unitAfter(list.value));
  }
  const next = () => move(1);
  const previous = () => move(-1);

  /** She has closed the settings: the word is heard anew as she wants it now. */
  function saveConfig() {
    if (config.curSetting === 1) Object.assign(config, { playTrans2: false, playSentence: false });
    Object.assign(config, normalizePlayerConfig(config));
    writeStored(playerConfigKey, config);
    if (list.value.words.length) void playFrom(position.value);
  }
  watch(
    () => config.playSpeed,
    (speed) => handsFree.setRate(speed / 100),
  );

  /* From the first word to the last */

  const { state, refusal, load } = useLoad(async () => {
    if (start.words) {
      const { list: records } = await getWordInfo(start.words);
      const at = records.findIndex((record) => record.word === start.current);
      return open({ words: batches(records.map(({ id }) => String(id))), units: [] }, at);
    }
    if (start.ids.length) return open({ words: batches(start.ids), units: [] }, start.index);
    if (!bookId || start.ids.length) return open({ words: batches([]), units: [] }, 0);
    const unit = await askUnit(start.unit || undefined);
    const first = start.word ? await placeOf(start.word, unit.words) : 0;
    return open(unit, first);
  });
  async function placeOf(spelling: string, words: WordBatches) {
    for (let at = 0; at < words.length; at++) if ((await words.at(at))?.word === spelling) return at;
    return 0;
  }
  async function open(opened: List, at: number) {
    if (closed) return;
    list.value = opened;
    if (!opened.words.length) return showToast("暂无单词内容");
    await playFrom(Math.min(Math.max(0, at), opened.words.length - 1));
  }

  /** Another page may have put its own there. */
  const nameOnLockScreen = () => lockScreenOf("磨耳朵-预习-复习-听写");
  nameOnLockScreen();
  onShow(handsFree.wake);
  onUnload(close);
  onScopeDispose(close);
  function close() {
    if (closed) return;
    closed = true;
    newest++;
    sampler.pause();
    handsFree.close();
  }

  return {
    config,
    bookId,
    state,
    refusal,
    load,
    words: computed(() => list.value.words),
    unitId: computed(() => list.value.unitId),
    position,
    word,
    lit,
    playing,
    sleepAt: handsFree.sleepAt,
    sleepIn: handsFree.sleepIn,
    pause: handsFree.pause,
    toggle,
    next,
    previous,
    playFrom,
    switchUnit: (unit: number) => (unit === list.value.unitId ? undefined : playFrom(0, true, askUnit(unit))),
    saveConfig,
  };
}
export type WordPlayer = ReturnType<typeof useWordPlayer>;
