import { shallowRef, watch } from "vue";
import { noteMistake } from "../core/mistakes";
import { createPlaybackSampler } from "../core/playbackSampler";
import { accountNumber } from "../core/session";
import { acquireAudio, backgroundAudio } from "../platform/backgroundAudio";
import { showToast } from "../platform/dialogs";
import { isReachable, whenReachable } from "../platform/network";
import { joinPlayers } from "../platform/players";
import { remember } from "../platform/remember";
import { wakePlayer } from "../platform/systemPlayer";
import { chosenAccent } from "./accent";
import { fetchLine, placeSaid, type LineSound, type WordTime } from "../platform/lineSound";

/** What happens when a line has been read: the next one follows, it comes again, or after the last one the first. */
export type ReadAloudMode = "sequential" | "sentence" | "article";

/** A sound file that somebody has read into, whole. */
export type Recording = { address: string; track: string };
/** Where a line is heard in it, in seconds. */
export type RecordedLine = Recording & { start: number; end: number; words: readonly WordTime[] };

/** A text that can be read aloud, line by line. */
export type ReadAloudText = {
  /** Names the text and its edition: whoever comes back to it finds it going on. */
  key: string;
  title: string;
  cover: string;
  /** The page that shows it, for whoever has left it. */
  address: string;
  lines: readonly { sentenceUid: string; english: string; quoted?: string }[];
  /** A line that lies in a recording is heard there, and those that follow it without a break; the voice reads the others. */
  recorded?: (sentenceUid: string) => RecordedLine | undefined;
  /** Where it comes piece by piece: fetches what follows the last line. Its owner hands the new lines to `grow`. */
  more?: () => Promise<unknown>;
  /** Where listening counts as study. */
  analytics?: { feature: Parameters<typeof createPlaybackSampler>[0]; contentId: string };
  /** Told of every new line and every pause, so that the learner finds her place again. */
  savePlace?: (sentenceUid: string) => Promise<unknown>;
};

export type ReadAloudState = {
  /** It is read, or waits: the mini player shows it. */
  active: boolean;
  status: "idle" | "loading" | "playing" | "paused" | "ended" | "error";
  mode: ReadAloudMode;
  key: string;
  title: string;
  cover: string;
  address: string;
  /** Of the line that is read, or that comes first; -1 without any. */
  index: number;
  total: number;
  sentenceUid: string;
  sentenceText: string;
  /** The recording that is heard; "" while the voice reads. */
  track: string;
};

const nothing: ReadAloudState = {
  active: false,
  status: "idle",
  mode: "sequential",
  key: "",
  title: "",
  cover: "",
  address: "",
  index: -1,
  total: 0,
  sentenceUid: "",
  sentenceText: "",
  track: "",
};

type Means = {
  acquireAudio: typeof acquireAudio;
  /** What a line sounds like, and who says what it quotes; asked some lines ahead, so that none comes late. */
  soundOf: (english: string, quoted?: string) => Promise<LineSound>;
  network: {
    isReachable: () => Promise<boolean>;
    whenReachable: (isWanted: () => boolean) => Promise<unknown>;
    /** She is told that it goes on by itself. */
    waits: () => void;
  };
};

/** Where a text stands, as the lock screen names it. */
const shelves: Partial<Record<string, string>> = { GRADED_READING: "分级阅读", THEME_STORY: "主题故事" };

/** People who read a book aloud take no longer between two lines. */
const longestRest = 3;
/** A whole article: it is read to its end in a tunnel. */
const linesAhead = 60;
const saveEveryMs = 15_000;

/** Her place in a text, kept one after another, so that the newest stays. */
function createPlaceKeeper() {
  let savedAt = 0;
  let saving: Promise<unknown> = Promise.resolve();
  return {
    isDue: () => Date.now() - savedAt > saveEveryMs,
    save(text: ReadAloudText | undefined, sentenceUid: string) {
      savedAt = Date.now();
      if (!sentenceUid) return;
      saving = saving
        .then(() => text?.savePlace?.(sentenceUid))
        .catch((error: unknown) => console.warn("the place could not be saved", error));
    },
    saved: () => saving,
  };
}

export function createReadAloudController({ acquireAudio: acquire, soundOf, network }: Means) {
  const state = shallowRef(nothing);
  let text: ReadAloudText | undefined;
  let owner: ReturnType<typeof acquireAudio> | undefined;
  /** The line whose sound lies in the player. */
  let loaded:
    | {
        sentenceUid: string;
        address: string;
        words: readonly WordTime[];
        recorded?: RecordedLine;
        /** Heard from beginning to end, without its lines; `back` is where the text waits meanwhile. */
        whole?: { of: Recording; back: number };
      }
    | undefined;
  /** How far the player was when it told last, in seconds. */
  let heardTo = 0;
  /** Counts the wishes: a sound that comes late belongs to none. */
  let newest = 0;
  let rate = 1;
  let sampler: ReturnType<typeof createPlaybackSampler> | undefined;
  const place = createPlaceKeeper();

  function change(news: Partial<ReadAloudState>) {
    const before = state.value;
    state.value = { ...before, ...news };
    const { active, status, sentenceUid } = state.value;
    if (status !== "playing") sampler?.pause();
    if (active && status !== "loading" && (status !== before.status || sentenceUid !== before.sentenceUid))
      place.save(text, sentenceUid);
  }

  /** Another text ends the one before. The same one goes on, with its new page. */
  function prepare(next: ReadAloudText, sentenceUid = "") {
    const isSame = state.value.active && state.value.key === next.key;
    if (!isSame) stop();
    text = next;
    if (isSame) return;
    sampler = next.analytics && createPlaybackSampler(next.analytics.feature);
    const { key, title, cover, address, lines } = next;
    change({ key, title, cover, address, total: lines.length });
    stand(
      Math.max(
        0,
        lines.findIndex((line) => line.sentenceUid === sentenceUid),
      ),
    );
  }
  function stand(index: number, news: Partial<ReadAloudState> = {}) {
    const line = text?.lines[index];
    const at = { index: line ? index : -1, sentenceUid: line?.sentenceUid ?? "", sentenceText: line?.english ?? "" };
    change({ ...at, ...news });
  }

  /** Other lines of the same text have come, more of them or those of another place; what is being read goes on. */
  function grow(key: string, lines: ReadAloudText["lines"]) {
    if (text?.key !== key) return;
    const index = lines.findIndex(({ sentenceUid }) => sentenceUid === state.value.sentenceUid);
    if (index < 0 && ["playing", "loading"].includes(state.value.status)) return;
    text = { ...text, lines };
    if (index < 0) stand(0);
    change({ total: lines.length, index: Math.max(0, index) });
  }

  /** Read to its end, it begins anew. */
  function startsAt() {
    const { status, mode, sentenceUid } = state.value;
    const isRead = status === "ended" && (mode === "sequential" || !!text?.recorded?.(sentenceUid)) && isLast();
    return isRead ? (text?.lines[0]?.sentenceUid ?? "") : sentenceUid;
  }
  /** In the tap that asks for it, or a phone may refuse. False when there is no such line. */
  function play(sentenceUid = startsAt()) {
    if (!sentenceUid && loaded?.whole) return playWhole(loaded.whole.of, heardTo);
    const index = text?.lines.findIndex((line) => line.sentenceUid === sentenceUid) ?? -1;
    if (index < 0) return false;
    const isSameSound =
      loaded?.sentenceUid === sentenceUid && loaded.recorded?.track === text!.recorded?.(sentenceUid)?.track;
    const isWaiting = owner && isSameSound && state.value.status === "paused";
    stand(index, { active: true, status: "loading" });
    if (isWaiting) owner!.play();
    else void load(text!.lines[index]!, index);
    return true;
  }

  async function load({ sentenceUid, english, quoted }: ReadAloudText["lines"][number], index: number) {
    const mine = ++newest;
    try {
      const recorded = text?.recorded?.(sentenceUid);
      change({ track: recorded?.track ?? "" });
      wakePlayer();
      owner ??= acquire(handlers());
      if (recorded || loaded?.sentenceUid !== sentenceUid) owner.pause();
      if (recorded) return sound({ sentenceUid, recorded, ...recorded }, recorded.start);
      const { file, words } = await waiting(soundOf(english, quoted));
      if (mine !== newest || !owner) return;
      sound({ sentenceUid, words, address: URL.createObjectURL(file) });
      void fetchAhead(text!.lines.slice(index + 1, index + 1 + linesAhead), mine);
    } catch (error) {
      if (mine === newest) await stumble(error);
    }
  }
  /** Nothing sounds yet, but whoever begins something else means this, too. */
  function waiting<T>(coming: Promise<T>) {
    const mine = newest;
    const leave = joinPlayers({
      pause: () => mine === newest && pause(),
      giveWay: () => undefined,
      goOn: () => undefined,
    });
    return coming.finally(leave);
  }
  /** One after the other, the next one first; each new line goes on with it. */
  async function fetchAhead(lines: ReadAloudText["lines"], mine: number) {
    for (const next of lines) {
      if (mine !== newest) return;
      await soundOf(next.english, next.quoted).catch(noteMistake);
    }
  }
  const titleWithPlace = () => `${state.value.title} · ${state.value.index + 1}/${state.value.total}`;
  function sound(next: NonNullable<typeof loaded>, from = 0) {
    const old = loaded;
    loaded = next;
    heardTo = from;
    const { title, cover } = state.value;
    const singer = `Velmo单词 · ${(text?.analytics && shelves[text.analytics.feature]) ?? "时文阅读"}`;
    const shown = next.whole ? title : titleWithPlace();
    const lockScreen = { title: shown, singer, epname: "", coverImgUrl: cover };
    owner!.load(next.address, lockScreen, from);
    backgroundAudio.setPlaybackRate(rate);
    if (old && old.address !== next.address) URL.revokeObjectURL(old.address);
  }
  /** A recording as it is, beginning at a second of it. */
  function playWhole(of: Recording, from: number) {
    const back = loaded?.whole?.back ?? state.value.index;
    newest++;
    wakePlayer();
    owner ??= acquire(handlers());
    owner.pause();
    stand(-1, { active: true, status: "loading", track: of.track });
    sound({ sentenceUid: "", address: of.address, words: [], whole: { of, back } }, from);
    return true;
  }
  /** The recording runs on by itself; only the place in the text moves. */
  async function runOn() {
    const mine = newest;
    const before = loaded;
    if (isLast() && text?.more) {
      change({ status: "loading" });
      await text.more();
    }
    if (mine !== newest || !owner || loaded !== before) return;
    const next = text?.lines[state.value.index + 1];
    const recorded = next && text?.recorded?.(next.sentenceUid);
    const time = owner.getCurrentTime();
    if (recorded?.address === loaded?.address && time > recorded!.start - longestRest && time < recorded!.end) {
      loaded = { ...recorded!, sentenceUid: next!.sentenceUid, recorded };
      stand(state.value.index + 1, { status: "playing" });
      owner.rename(titleWithPlace());
    } else if (next) play(next.sentenceUid);
    else end();
  }
  /** Without a network it waits, and goes on where it was. */
  async function stumble(error: unknown) {
    const mine = ++newest;
    const whole = loaded?.whole;
    const isOurs = await network.isReachable();
    if (mine !== newest) return;
    if (isOurs) return fail(error);
    change({ status: "loading" });
    network.waits();
    await waiting(network.whenReachable(() => mine === newest));
    if (mine !== newest) return;
    if (whole) playWhole(whole.of, heardTo);
    else play();
  }
  function fail(error: unknown) {
    console.warn("reading aloud failed", error);
    release();
    change({ status: "error" });
  }

  /** Heard only as long as the player is ours. */
  function handlers(): Parameters<typeof acquireAudio>[0] {
    return {
      play() {
        // On the lock screen she has gone on to another line while this one waited.
        if (loaded && loaded.sentenceUid !== state.value.sentenceUid) play();
        else change({ active: true, status: "playing" });
      },
      pause: () => state.value.status === "playing" && change({ status: "paused" }),
      stop: () => undefined,
      timeUpdate() {
        const { status, sentenceUid } = state.value;
        if (status !== "playing" || !owner) return;
        heardTo = owner.getCurrentTime();
        sampler?.sample(text!.analytics!.contentId, owner.getCurrentTime(), rate, true, sentenceUid);
        if (place.isDue()) place.save(text, sentenceUid);
        if (loaded?.recorded && heardTo >= loaded.recorded.end) void runOn();
      },
      ended: () => void readOn(),
      error: (error) => void stumble(error),
      prev: () => void move(-1),
      next: () => void move(1),
      interrupted() {
        owner = undefined;
        newest++;
        change({ status: "paused" });
        change({ active: false });
      },
    };
  }
  const isLast = () => state.value.index + 1 >= state.value.total;
  async function readOn() {
    const { mode } = state.value;
    if (loaded?.whole) return end();
    if (loaded?.recorded) return runOn();
    if (mode === "sentence") return void owner?.restart();
    if (isLast() && text?.more) {
      const mine = newest;
      change({ status: "loading" });
      await text.more();
      if (mine !== newest) return;
    }
    if (!isLast()) return void move(1, true);
    if (mode === "article") return void play(text!.lines[0]!.sentenceUid);
    end();
  }
  function end() {
    const back = loaded?.whole?.back;
    release();
    if (back === undefined) change({ status: "ended" });
    else stand(back, { status: "ended" });
  }

  function pause() {
    newest++;
    owner?.pause();
    if (["playing", "loading"].includes(state.value.status)) change({ status: "paused" });
  }
  /** Another line to begin with; what is being read stops. */
  function select(sentenceUid: string) {
    const index = text?.lines.findIndex((line) => line.sentenceUid === sentenceUid) ?? -1;
    if (index < 0) return false;
    if (sentenceUid !== state.value.sentenceUid) {
      pause();
      stand(index, { status: "paused" });
    }
    return true;
  }
  /** So many lines on or back; false at the ends. */
  function move(step: number, goesOn = ["playing", "loading"].includes(state.value.status)) {
    const line = text?.lines[state.value.index + step];
    if (!line) return false;
    return goesOn ? play(line.sentenceUid) : select(line.sentenceUid);
  }

  function release() {
    newest++;
    const mine = owner;
    owner = undefined;
    mine?.release();
    if (loaded) URL.revokeObjectURL(loaded.address);
    loaded = undefined;
  }
  function stop() {
    // When it rests she may have read on by eye.
    if (state.value.status === "playing") place.save(text, state.value.sentenceUid);
    release();
    change({ ...nothing, mode: state.value.mode });
    text = undefined;
  }

  return {
    state,
    prepare,
    grow,
    playWhole,
    play,
    pause,
    select,
    move,
    stop,
    /** 1 is as people talk. */
    setRate(wanted: number) {
      rate = wanted;
      if (owner) backgroundAudio.setPlaybackRate(rate);
    },
    setMode: (mode: ReadAloudMode) => change({ mode }),
    /** How far the recording is, in seconds. */
    heardTo: () => heardTo,
    /** The place in the line of the word that is being said now; -1 while nothing is. */
    placeSaid: () =>
      owner && loaded && state.value.status === "playing"
        ? placeSaid(state.value.sentenceText, loaded.words, owner.getCurrentTime(), owner.getDuration())
        : -1,
    /** Done when the place is stored. */
    saved: place.saved,
  };
}

const sounds = remember(fetchLine, linesAhead + 10);

/** The one reader of the app: it goes on when its page is left, and with the screen off. */
export const readAloudController = createReadAloudController({
  acquireAudio,
  network: { isReachable, whenReachable, waits: () => showToast("网络断开了，连上后接着播放") },
  soundOf: (english, quoted) =>
    sounds.get(
      `/ability/sentenceVoice?sentence=${encodeURIComponent(english)}&type=${chosenAccent() === "uk" ? 1 : 2}${quoted ? `&quoted=${quoted}` : ""}`,
    ),
});
export const readAloudState = readAloudController.state;
watch(accountNumber, readAloudController.stop, { flush: "sync" });
