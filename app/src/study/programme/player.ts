import type { Program, ProgramDetail } from "@velmo/protocol";
import { computed, reactive } from "vue";
import { showToast } from "../../platform/dialogs";
import type { PlayerEvents, SystemPlayer } from "../../platform/systemPlayer";
import { silence } from "../useVoice";
import { lineAt, silentAfter } from "./lines";
import { createPatience } from "./patience";
import { createStudyLog } from "./studyLog";

type Open = (handlers: Partial<PlayerEvents>) => SystemPlayer;

/** What is heard or seen of it now. */
export type Playing = {
  programme?: ProgramDetail;
  /** Seconds. While a jump is under way: where it leads. */
  time: number;
  /** The line that is said, or that was last; -1 without any. */
  line: number;
  /** What she wishes, whatever the network says. */
  isPlaying: boolean;
  status: "ready" | "loading" | "failed";
  rate: number;
  /** One line is heard, and then silence, or the same one again with `loops`. */
  byLine: boolean;
  loops: boolean;
  /** That line has been heard to its end. */
  isLineOver: boolean;
  /** How often somebody has led it to a line. */
  jumps: number;
};

const fresh = { time: 0, line: -1, isPlaying: false, status: "ready", byLine: false, loops: false } as const;
const stepSeconds = 0.05;
const lastFrameSeconds = 0.1;
const longestJumpMs = 15_000;

/**
 * The one film or sound programme of the app. Its page, the mini player and the lock screen all show `playing` and call
 * the same commands, so they can't disagree. A film sounds from its picture; in a pocket, where phones stop pictures,
 * its sound goes on alone, as a sound programme's does.
 */
export function createProgrammePlayer({ picture, sound }: { picture: Open; sound: Open }) {
  const playing = reactive<Playing>({ ...fresh, rate: 1, isLineOver: false, jumps: 0 });
  const log = createStudyLog(playing);
  const lines = () => playing.programme?.sentences ?? [];
  const isFilm = () => playing.programme?.video.mediaType === "video";

  /** Whoever makes the sound now; what the other one tells comes too late. */
  let engine: SystemPlayer | undefined;
  const engines: { picture?: SystemPlayer; sound?: SystemPlayer } = {};
  const openEngine = (name: "picture" | "sound", open: Open) => {
    const own =
      <Name extends keyof PlayerEvents>(run: PlayerEvents[Name]) =>
      (...about: Parameters<PlayerEvents[Name]>) =>
        engine === engines[name] && (run as (...about: unknown[]) => void)(...about);
    return (engines[name] ??= open({
      play: own<"play">(begun),
      pause: own<"pause">(paused),
      ended: own<"ended">(ended),
      timeUpdate: own<"timeUpdate">(follow),
      waiting: own<"waiting">(patience.waits),
      sounds: own<"sounds">(() => void (playing.status = "ready")),
      canplay: own<"canplay">(() => void (playing.status = "ready")),
      error: own<"error">(patience.failed),
      prev: own<"prev">(() => previous()),
      next: own<"next">(() => next()),
    }));
  };
  const wantedEngine = () =>
    isFilm() && document.visibilityState === "visible" ? openEngine("picture", picture) : openEngine("sound", sound);

  /** From picture to sound or back, at the same place. */
  function takeOver(next: SystemPlayer) {
    const before = engine;
    engine = next;
    const { mediaUrl, title, description, channelTitle, coverUrl } = playing.programme!.video;
    next.show({
      title,
      singer: description || "Tavvo",
      epname: channelTitle || "media-study",
      coverImgUrl: coverUrl,
    });
    next.playbackRate = playing.rate;
    if (next.src !== mediaUrl) next.src = mediaUrl;
    // Even a jump to where it is takes a slow phone a moment.
    if (Math.abs(next.currentTime - playing.time) > 0.01) next.seek(playing.time);
    if (playing.isPlaying) next.play();
    if (before !== next || !playing.isPlaying) before?.pause();
    if (next.isReady) playing.status = "ready";
  }

  /* What the engine tells. */

  function begun() {
    // On the lock screen, or when somebody who spoke has finished.
    playing.isPlaying = true;
    keepFollowing();
  }
  function paused(wasAsked = false) {
    if (playing.status === "failed") {
      if (wasAsked) playing.isPlaying = false; // otherwise the element has given up, and she hasn't
      return;
    }
    playing.isPlaying = false;
    playing.status = "ready";
    log.report();
  }
  function ended() {
    if (playing.byLine) return lineOver();
    log.played(Infinity);
    log.jumped(0); // there it begins again
    playing.time = engine!.duration; // so does whoever takes over
    paused();
  }
  const patience = createPatience(playing, () => engine, retry);
  function retry() {
    if (!engine || !playing.programme) return;
    playing.status = "loading";
    engine.src = playing.programme.video.mediaUrl;
    engine.seek(playing.time);
    if (playing.isPlaying) engine.play();
  }

  /* Where it is. */

  function follow() {
    if (!engine || engine.isSeeking || !playing.isPlaying) return;
    const now = engine.currentTime;
    if (playing.byLine && now >= silentAfter(lines(), playing.line)) {
      playing.time = now;
      return lineOver();
    }
    // What is drawn needn't know of each frame.
    if (Math.abs(now - playing.time) < stepSeconds) return;
    playing.time = now;
    if (!playing.byLine) playing.line = lineAt(lines(), now);
    log.follow();
  }
  let frame = 0;
  /** A line ends between two news of the element, which come four times a second. */
  function keepFollowing() {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      if (!playing.isPlaying) return;
      follow();
      keepFollowing();
    });
  }
  function lineOver() {
    log.played();
    if (playing.loops) return goTo(playing.line, true);
    playing.isLineOver = true;
    pause();
    // The next shot may have begun while the voice died away; she repeats the line to whoever has said it. And here she
    // finds herself when she comes back, not at the next line.
    const line = lines()[playing.line];
    if (!line) return;
    playing.time = Math.max(line.start, line.end - lastFrameSeconds);
    if (isFilm()) engine?.seek(playing.time);
  }

  /* What she can do. */

  /** Its page may lie under another one, and come back. */
  function leave() {
    const { programme, time } = playing;
    log.left();
    if (programme) programme.video.positionSecond = time;
    return programme?.video;
  }
  /**
   * To be called in the tap that opens its page: the film comes while the page does, and phones let it begin by itself.
   */
  function prepare({ videoId, mediaType, mediaUrl }: Pick<Program, "videoId" | "mediaType" | "mediaUrl">) {
    if (playing.programme?.video.videoId === videoId) return;
    close();
    const next = mediaType === "video" ? openEngine("picture", picture) : openEngine("sound", sound);
    if (next.src !== mediaUrl) next.src = mediaUrl;
  }
  /** Takes the place of what was there. `line` is where to begin, or else where she stopped the last time. */
  function open(programme: ProgramDetail, { line, plays = true }: { line?: number; plays?: boolean } = {}) {
    const before = leave();
    const rate = before?.videoId === programme.video.videoId ? playing.rate : 1;
    const { positionSecond, durationSecond } = programme.video;
    const start = line === undefined ? positionSecond : programme.sentences[line]!.start;
    const time = start > durationSecond - 2 ? 0 : start;
    Object.assign(playing, fresh, {
      programme,
      rate,
      time,
      line: line ?? lineAt(programme.sentences, time),
      isLineOver: false,
    });
    Object.assign(playing, { status: "loading", isPlaying: plays });
    log.opened(time);
    if (plays) silence();
    takeOver(wantedEngine());
  }
  function play() {
    if (!playing.programme) return;
    if (playing.byLine && playing.isLineOver) return goTo(playing.line, true);
    silence();
    playing.isPlaying = true;
    if (playing.status === "failed") return retry();
    const wanted = wantedEngine();
    if (wanted === engine) engine.play();
    else takeOver(wanted);
  }
  function pause() {
    playing.isPlaying = false;
    engine?.pause();
  }
  let jump: ReturnType<typeof setTimeout> | undefined;
  /** No sound and no mark moves until the element has arrived there. */
  function goTo(index: number, plays = playing.isPlaying) {
    const line = lines()[index];
    if (!line || !engine) return;
    Object.assign(playing, { line: index, time: line.start, isLineOver: false, jumps: playing.jumps + 1 });
    log.jumped(line.start);
    engine.seek(line.start);
    if (plays) play();
    else pause();
    clearTimeout(jump);
    jump = setTimeout(() => {
      if (!engine?.isSeeking || playing.line !== index || playing.status !== "ready") return;
      pause();
      showToast("句子定位失败，请重试");
    }, longestJumpMs);
  }
  /** To where it was before a jump that she didn't mean; it waits there, and `line` is the one that she sees marked. */
  function putBack(time: number, line = lineAt(lines(), time)) {
    pause();
    Object.assign(playing, { time, line });
    log.jumped(time);
    engine?.seek(time);
  }
  const previous = () => goTo(playing.line - 1);
  const next = () => goTo(playing.line + 1);
  function setByLine(byLine: boolean) {
    Object.assign(playing, { byLine, loops: false, isLineOver: false });
    if (byLine) goTo(playing.line, true);
    else play();
  }
  /** It plays on from now on; what has been paused stays so. */
  function endByLine() {
    Object.assign(playing, { byLine: false, loops: false, isLineOver: false });
  }
  function setLoops(loops: boolean) {
    playing.loops = loops;
    if (loops && !playing.isPlaying) goTo(playing.line, true);
  }
  function setRate(rate: number) {
    playing.rate = rate;
    if (engine) engine.playbackRate = rate;
  }
  function close() {
    leave();
    pause();
    engine?.stop();
    Object.assign(playing, fresh, { programme: undefined, isLineOver: false });
  }

  document.addEventListener("visibilitychange", () => {
    if (!playing.programme || !engine) return;
    // Who watches line by line has put the phone away to do something else. What is only heard is heard on.
    if (document.hidden && playing.byLine && isFilm()) pause();
    if (document.hidden) log.report();
    if (!isFilm()) return;
    const wanted = wantedEngine();
    if (wanted !== engine && (playing.isPlaying || !document.hidden)) takeOver(wanted);
  });

  /** What the key shows: as long as nothing comes, a tap tries again. */
  const isOn = computed(() => playing.isPlaying && playing.status !== "failed");

  return {
    playing,
    isOn,
    /** How far it is, in percent. */
    percent: computed(() => {
      const all = playing.programme?.video.durationSecond;
      return all ? Math.min(100, (100 * playing.time) / all) : 0;
    }),
    prepare,
    open,
    play,
    pause,
    goTo,
    putBack,
    previous,
    next,
    setByLine,
    endByLine,
    setLoops,
    setRate,
    retry,
    close,
    report: log.report,
    toggle: () => (isOn.value ? pause() : play()),
  };
}
