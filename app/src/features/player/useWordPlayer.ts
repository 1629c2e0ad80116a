/*
 * Plays a list of words aloud one after another and keeps what is shown in step with what is
 * heard. The generator programme hands the reader the pieces of each word, and the first pass of a
 * word carries a callback that moves list, position and word on when it begins. What the learner
 * does goes mostly through playFrom, which starts a new programme and numbers its call, so that an
 * earlier call that answers late changes nothing.
 */
import { meaningOf } from "@velmo/rules";
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from "vue";
import { trackEvent } from "../../core/analytics";
import { useAppSettingStore } from "../../core/appSetting";
import type { WordPlayerQuery } from "../../core/links";
import { showMessageToast } from "../../core/showMessageToast";
import { useLoad } from "../../core/useLoad";
import { backgroundAudio } from "../../platform/backgroundAudio";
import { showToast } from "../../platform/dialogs";
import { samplesAt } from "../../platform/handsFree/samples";
import type { Programme } from "../../platform/handsFree/supply";
import { online } from "../../platform/network";
import { writeStored } from "../../platform/storage";
import { chosenAccent, recordingOf } from "../../study/accent";
import { plainText } from "../../study/markup";
import { splitRecording } from "../../study/recordings";
import { englishAddress } from "../../study/speechUrl";
import { createPlayedLists, type PlayedList } from "./playedLists";
import { normalizePlayerConfig, playerConfigKey, readPlayerConfig } from "./playerConfig";
import { readPlayerStart } from "./playerStart";
import { useListReader } from "./useListReader";
import type { WordBatches } from "./wordBatches";
import { wordSounds, type PlayedWord } from "./wordSounds";

const betweenPassesMs = 700;
/** None of the word's sounds has been heard yet. */
const noneYet = -1;

/** Words to listen to, one after another, with the phone in a pocket. */
export function useWordPlayer(query: WordPlayerQuery) {
  const setting = useAppSettingStore();
  const config = reactive(readPlayerConfig());
  const start = readPlayerStart(query);
  const { bookId, userNo } = start;

  // The reader is created further down, so isClosed looks it up only when called. Calling it while
  // createPlayedLists is still running would throw.
  const lists = createPlayedLists(start, { isClosed: () => reader.isClosed(), warn });
  // Shallow, because playFrom and standsAt compare lists and their words by identity; a deep ref
  // would hand out proxies instead of the objects themselves.
  const list = shallowRef(lists.none);
  const position = ref(0);
  const word = shallowRef<PlayedWord>();
  const isComing = ref(false);
  /** The sound that is heard, by its place in the word. */
  const lit = ref<number>();

  function warn(event: string, reason: unknown, address = "") {
    const { words } = list.value;
    // Only the host of an address is logged, "local" for a path on the phone and "invalid" for one
    // that can't be parsed. The reason is cut at 160 characters.
    console.warn("[word-player]", {
      event,
      index: position.value,
      wordId: words.ids[position.value] ?? "",
      audioHost: address.startsWith("/") ? "local" : address && (URL.parse(address)?.host ?? "invalid"),
      reason: String(reason instanceof Error ? reason.message : (reason ?? "unknown")).slice(0, 160),
    });
  }
  /* What is heard */

  const reader = useListReader({
    title: "磨耳朵-预习-复习-听写",
    counts: ["PORTABLE_LISTENING", "playback"],
    current: () => word.value?.id,
    // move gives nothing when there is nowhere to go, hence the question mark. failed is the
    // function below here, not the method of the same name next to it.
    move: (step) => void move(step)?.catch(failed),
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
  });
  const { playing } = reader;
  function failed(error: unknown) {
    warn("queue-advance-failed", error);
    showMessageToast(error);
  }

  /** The words from there on, over and over. It runs ahead of the ear; what is shown changes when a word is heard. */
  async function* programme(from: number, begun: PlayedList | Promise<PlayedList>): Programme {
    let here = await begun;
    let note = "";
    let silent = 0;
    let silentUnits = 0;
    let hasSkipped = false;
    /** Words in a row that can't be heard for want of a network; after a whole round it is waited for. */
    let absent = 0;
    // silent counts words in a row that gave no sound, silentUnits the units gone through since
    // one did. An empty list ends at once, and a list without units ends after one full silent
    // round.
    for (let at = from; silent < here.words.length && silentUnits <= here.units.length;) {
      const next = await here.words.at(at);
      let isHeard = false;
      // The look into the phone's storage comes last, as it is needed only offline. With three
      // words, three absences in a row bring absent to 3, so the fourth try is no longer passed
      // over but handed to the reader.
      const isAbsent = next && !online.value && absent < here.words.length && !(await liesOnPhone(next));
      absent = isAbsent ? absent + 1 : 0;
      if (isAbsent) tellOfAbsence();
      else if (next) {
        // Never heard in pieces, without a network it is said whole.
        const isWhole = !online.value && !(await isThere(splitRecording(chosenAccent(), next.id)));
        // Without timings wordSounds asks for no split recording. This is a copy, since the word
        // itself is kept by the batches and is wanted whole again later.
        const said = isWhole ? { ...next, ukAudioSplit: [], usAudioSplit: [] } : next;
        // The values are bound now: by the time the word is heard, the loop has already changed
        // at, note and perhaps here.
        const begins = standsAt.bind(undefined, here, at, next, note, hasSkipped);
        // A playTimes of 0 still gives one pass.
        for (let pass = 0; pass < Math.max(1, config.playTimes); pass++) {
          const pieces = wordSounds(said, {
            config,
            accent: chosenAccent(),
            short: setting.simpleTrans,
            chinese: reader.chinese,
            lights: (sound) => (lit.value = sound),
          });
          // wordSounds starts its first sound without a rest, so the pause before the word or its
          // repetition is put in front here.
          pieces.unshift({ restMs: pass ? betweenPassesMs : config.intervalTime, begins: () => (lit.value = noneYet) });
          // A false answer drops the passes that are left. Only the first pass carries begins, so
          // the page moves once for each word.
          if (!(yield { pieces, ...(pass === 0 && { begins }) })) break;
          isHeard = true;
        }
      }
      hasSkipped = !isHeard && !isAbsent;
      // The note outlives silent words, so the toast about a new round or unit comes with the
      // first word that is really heard.
      if (isHeard) {
        silent = silentUnits = 0;
        note = "";
      } else if (!isAbsent) silent++;
      if (++at < here.words.length) continue;
      at = 0;
      if (here.unitId === undefined) note = "马上开始第二遍💪";
      else {
        note = "马上开始下个单元🍄";
        silent = 0;
        // Empty units are passed over. The count ends this too: with three units, all empty, it
        // stops when silentUnits reaches 4, and the outer loop then ends on the empty list.
        do {
          here = await unitAfter(here);
          silentUnits++;
        } while (!here.words.length && silentUnits <= here.units.length);
      }
    }
  }
  const isThere = (address: string) =>
    samplesAt(address).then(
      () => true,
      () => false,
    );
  const liesOnPhone = (asked: PlayedWord) => {
    const accent = chosenAccent();
    // This must stay the address that wordSounds plays for the whole word, or the check would be
    // about another recording.
    return isThere(recordingOf(asked, accent) || englishAddress(asked.word, accent));
  };
  let isToldOfAbsence = false;
  function tellOfAbsence() {
    if (!isToldOfAbsence) showToast("没有网络，先听手机里有的词");
    isToldOfAbsence = true;
  }
  // Any change of the connection lets the message about absent words appear once more.
  watch(online, () => (isToldOfAbsence = false));
  let toldOfSkipping: WordBatches | undefined;
  function standsAt(here: PlayedList, at: number, heard: PlayedWord, note: string, hasSkipped: boolean) {
    if (note) showToast(note);
    // Told once for a list, however many rounds it goes through.
    if (hasSkipped && toldOfSkipping !== here.words) {
      toldOfSkipping = here.words;
      showToast("已跳过暂时无法播放的单词");
    }
    // List and position come first, because show passes them on to the batches.
    list.value = here;
    position.value = at;
    show(heard);
  }
  function show(shown: PlayedWord) {
    word.value = shown;
    lit.value = undefined;
    backgroundAudio.setEpname([shown.word, ...meaningOf(shown, setting.simpleTrans).map(plainText)].join(" "));
    // This moves the window of kept details and fetches its neighbours: position 85 lies in the
    // second batch of eighty, so the first and, if there is one, the third are loaded.
    list.value.words.standAt(position.value);
  }

  /* What the learner does */

  const unitAfter = (here: PlayedList) => reader.patiently(() => lists.unitAfter(here));
  let newest = 0;
  /** Begins with a word of the list, and shows it at once. */
  async function playFrom(at: number, starts = true, asked: PlayedList | Promise<PlayedList> = list.value) {
    const mine = ++newest;
    // The programme awaits the same list itself, so it can be handed over before the list has
    // come.
    reader.play(programme(at, asked), config.playSpeed, starts);
    const there = await asked;
    if (mine !== newest) return;
    list.value = there;
    position.value = at;
    lit.value = noneYet;
    word.value = there.words.known(at); // the last one doesn't stand under another unit's number
    // An empty list must not be asked for a word: its id would be undefined and never settled, and
    // at would loop without end.
    if (!there.words.length) return;
    isComing.value = true;
    const first = await there.words.at(at).finally(() => mine === newest && (isComing.value = false));
    // The programme may have gone on to another word meanwhile; then this one is no longer shown.
    if (mine === newest && first && position.value === at && there === list.value) show(first);
  }
  function toggle() {
    if (playing.value) return reader.pause();
    if (!reader.resume()) {
      // With nothing to resume the word is begun anew, and words marked as unavailable are asked
      // for again.
      list.value.words.forgive();
      void playFrom(position.value);
    }
  }
  function move(step: 1 | -1) {
    const { words, unitId } = list.value;
    const at = position.value + step;
    if (!words.length && unitId === undefined) return undefined;
    if (at < 0) showToast("已经是第一个😄");
    // A step back from the first word gives -1, which becomes 0: the first word is played again.
    // The state of playing is passed on, here and below.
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
    // The object is changed in place, since the running programme and the watcher on the speed
    // read this very one.
    Object.assign(config, normalizePlayerConfig(config));
    writeStored(playerConfigKey, config);
    // Pieces already handed over were built with the old settings, so the word starts again, even
    // after a pause.
    if (list.value.words.length) void playFrom(position.value);
  }
  watch(() => config.playSpeed, reader.setSpeed);

  /* From the first word to the last */

  const { state, refusal, load } = useLoad(async () => {
    const [opened, at] = await lists.first(start);
    if (reader.isClosed()) return;
    list.value = opened;
    if (!opened.words.length) return showToast("暂无单词内容");
    // A stored place beyond the end is pulled in: 25 in a list of 20 becomes 19. An empty list has
    // to leave before this, as it would give -1.
    await playFrom(Math.min(Math.max(0, at), opened.words.length - 1));
  });

  // Raising the number makes calls of playFrom that still wait give up when the scope ends.
  onScopeDispose(() => newest++);

  return {
    config,
    bookId,
    userNo,
    /** The list alone is nothing to show: without any of its words it counts as missing. */
    state: computed(() => {
      // An empty list keeps its success.
      if (state.value !== "success" || !list.value.words.length || word.value) return state.value;
      return isComing.value || playing.value ? "loading" : "error";
    }),
    refusal,
    load,
    words: computed(() => list.value.words),
    unitId: computed(() => list.value.unitId),
    position,
    word,
    lit,
    playing,
    sleepAt: reader.sleepAt,
    sleepIn: reader.sleepIn,
    pause: reader.pause,
    toggle,
    next,
    previous,
    playFrom,
    switchUnit: (unit: number) => (unit === list.value.unitId ? undefined : playFrom(0, true, lists.unit(unit))),
    saveConfig,
  };
}
