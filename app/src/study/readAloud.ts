import { shallowRef, watch } from "vue";
import { createPlaybackSampler } from "../core/playbackSampler";
import { accountNumber } from "../core/session";
import { acquireAudio, backgroundAudio } from "../platform/backgroundAudio";
import { remember } from "../platform/remember";
import { wakePlayer } from "../platform/systemPlayer";
import { chosenAccent } from "./accent";
import { fetchLine, placeSaid, type LineSound } from "../platform/lineSound";

/** What happens when a line has been read: the next one follows, it comes again, or after the last one the first. */
export type ReadAloudMode = "sequential" | "sentence" | "article";

/** A text that can be read aloud, line by line. */
export type ReadAloudText = {
  /** Names the text and its edition: whoever comes back to it finds it going on. */
  key: string;
  title: string;
  cover: string;
  /** The page that shows it, for whoever has left it. */
  address: string;
  lines: readonly { sentenceUid: string; english: string; quoted?: string }[];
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
};

const nothing: ReadAloudState = {
  ...{ active: false, status: "idle", mode: "sequential", key: "", title: "", cover: "", address: "" },
  ...{ index: -1, total: 0, sentenceUid: "", sentenceText: "" },
};

type Means = {
  acquireAudio: typeof acquireAudio;
  /** What a line sounds like, and who says what it quotes; asked some lines ahead, so that none comes late. */
  soundOf: (english: string, quoted?: string) => Promise<LineSound>;
};

const linesAhead = 3;
const saveEveryMs = 15_000;

export function createReadAloudController({ acquireAudio: acquire, soundOf }: Means) {
  const state = shallowRef(nothing);
  let text: ReadAloudText | undefined;
  let owner: ReturnType<typeof acquireAudio> | undefined;
  /** The line whose sound lies in the player. */
  let loaded: { sentenceUid: string; address: string; words: LineSound["words"] } | undefined;
  /** Counts the wishes: a sound that comes late belongs to none. */
  let newest = 0;
  let rate = 1;
  let sampler: ReturnType<typeof createPlaybackSampler> | undefined;

  function change(news: Partial<ReadAloudState>) {
    const before = state.value;
    state.value = { ...before, ...news };
    const { active, status, sentenceUid } = state.value;
    if (status !== "playing") sampler?.pause();
    if (active && status !== "loading" && (status !== before.status || sentenceUid !== before.sentenceUid)) savePlace();
  }

  let savedAt = 0;
  let saving: Promise<unknown> = Promise.resolve();
  /** One after another, so that the newest place stays. */
  function savePlace() {
    const [of, { sentenceUid }] = [text, state.value];
    savedAt = Date.now();
    saving = saving
      .then(() => of?.savePlace?.(sentenceUid))
      .catch((error: unknown) => console.warn("the place could not be saved", error));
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

  /** In the tap that asks for it, or a phone may refuse. False when there is no such line. */
  function play(sentenceUid = state.value.sentenceUid) {
    const index = text?.lines.findIndex((line) => line.sentenceUid === sentenceUid) ?? -1;
    if (index < 0) return false;
    const isWaiting = owner && loaded?.sentenceUid === sentenceUid && state.value.status === "paused";
    stand(index, { active: true, status: "loading" });
    if (isWaiting) owner!.play();
    else void load(text!.lines[index]!, index);
    return true;
  }

  async function load({ sentenceUid, english, quoted }: ReadAloudText["lines"][number], index: number) {
    const mine = ++newest;
    try {
      wakePlayer();
      owner ??= acquire(handlers());
      if (loaded?.sentenceUid !== sentenceUid) owner.pause();
      const { file, words } = await soundOf(english, quoted);
      if (mine !== newest || !owner) return;
      const old = loaded;
      loaded = { sentenceUid, words, address: URL.createObjectURL(file) };
      const { title, cover, total } = state.value;
      const lockScreen = {
        title: `${title} · ${index + 1}/${total}`,
        singer: "Velmo单词",
        epname: "",
        coverImgUrl: cover,
      };
      owner.load(loaded.address, lockScreen);
      backgroundAudio.setPlaybackRate(rate);
      if (old) URL.revokeObjectURL(old.address);
      for (const next of text!.lines.slice(index + 1, index + 1 + linesAhead))
        soundOf(next.english, next.quoted).catch(() => undefined);
    } catch (error) {
      if (mine === newest) fail(error);
    }
  }
  function fail(error: unknown) {
    console.warn("reading aloud failed", error);
    release();
    change({ status: "error" });
  }

  /** Heard only as long as the player is ours. */
  function handlers(): Parameters<typeof acquireAudio>[0] {
    return {
      play: () => change({ active: true, status: "playing" }),
      pause: () => state.value.status === "playing" && change({ status: "paused" }),
      stop: () => undefined,
      timeUpdate() {
        const { status, sentenceUid } = state.value;
        if (status !== "playing" || !owner) return;
        sampler?.sample(text!.analytics!.contentId, owner.getCurrentTime(), rate, true, sentenceUid);
        if (Date.now() - savedAt > saveEveryMs) savePlace();
      },
      ended: () => void readOn(),
      error: fail,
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
    if (mode === "sentence") return void owner?.restart();
    if (isLast() && text?.more) {
      const mine = newest;
      change({ status: "loading" });
      await text.more();
      if (mine !== newest) return;
    }
    if (!isLast()) return void move(1, true);
    if (mode === "article") return void play(text!.lines[0]!.sentenceUid);
    release();
    change({ status: "ended" });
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
    if (state.value.active) savePlace();
    release();
    change({ ...nothing, mode: state.value.mode });
    text = undefined;
  }

  return {
    state,
    prepare,
    grow,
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
    /** The place in the line of the word that is being said now; -1 while nothing is. */
    placeSaid: () =>
      owner && loaded && state.value.status === "playing"
        ? placeSaid(state.value.sentenceText, loaded.words, owner.getCurrentTime(), owner.getDuration())
        : -1,
    /** Done when the place is stored. */
    saved: () => saving,
  };
}

const sounds = remember(fetchLine, 12);

/** The one reader of the app: it goes on when its page is left, and with the screen off. */
export const readAloudController = createReadAloudController({
  acquireAudio,
  soundOf: (english, quoted) =>
    sounds.get(
      `/ability/sentenceVoice?sentence=${encodeURIComponent(english)}&type=${chosenAccent() === "uk" ? 1 : 2}${quoted ? `&quoted=${quoted}` : ""}`,
    ),
});
export const readAloudState = readAloudController.state;
watch(accountNumber, readAloudController.stop, { flush: "sync" });
