import { createPlaybackSampler } from "../../core/playbackSampler";
import { createHeard } from "./heard";
import type { Playing } from "./player";
import { reportProgress } from "./progress";
import { saveMediaStudyProgress } from "./studyRecord";

const reportEveryMs = 15_000;
const keepEveryMs = 5000;

/** What she has heard of a programme, and where she is: kept on this phone, and told to the server when it can be. */
export function createStudyLog(playing: Playing) {
  const sampler = createPlaybackSampler("VIDEO_STUDY");
  const lines = () => playing.programme?.sentences ?? [];
  let heard = createHeard();
  /** Who only looks into a film hasn't studied it. */
  let hasPlayed = false;
  let openedAt = Date.now();
  let keptAt = 0;
  let reportedAt = Date.now();
  /** The place that the server knows. On another phone she may be further by now. */
  let toldTo = -1;

  function keep() {
    keptAt = Date.now();
    saveMediaStudyProgress(playing.programme!.video, {
      currentTime: playing.time,
      currentSentenceId: lines()[playing.line]?.sentenceIndex ?? -1,
      studySeconds: Math.round((keptAt - openedAt) / 1000),
    });
  }
  function report() {
    reportedAt = Date.now();
    const { programme, time } = playing;
    if (programme) keep();
    if (!programme || !hasPlayed) return;
    const news = heard.news();
    if (news.length || time !== toldTo)
      reportProgress({ videoId: programme.video.videoId, positionSecond: time, heard: news });
    toldTo = time;
    sampler.pause();
  }

  return {
    opened(time: number) {
      heard = createHeard(time);
      openedAt = Date.now();
    },
    /** It has come to this place by playing. */
    played(to = playing.time) {
      heard.played(lines(), to);
    },
    jumped: (to: number) => heard.jumped(to),
    /** A little more of it was heard. */
    follow() {
      hasPlayed = true;
      heard.played(lines(), playing.time);
      sampler.sample(playing.programme!.video.videoId, playing.time, playing.rate);
      if (Date.now() - keptAt > keepEveryMs) keep();
      if (Date.now() - reportedAt > reportEveryMs) report();
    },
    report,
    /** Another one may follow. */
    left() {
      report();
      toldTo = -1;
      hasPlayed = false;
    },
  };
}
