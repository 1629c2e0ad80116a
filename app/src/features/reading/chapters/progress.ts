import type { Body } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { watch } from "vue";
import { updateChapterProgress } from "../../../core/calls/chapters";
import { createSubmitQueue } from "../../../core/submitQueue";
import { readAloudController, readAloudState } from "../../../study/readAloud";

type Event = Body<"/kq/seed/chapter-reading/progress/update">;

const queue = createSubmitQueue<Event & { at?: number }>("chapter-progress", {
  async send({ at = Date.now(), ...event }) {
    await updateChapterProgress({ ...event, msAgo: Math.max(0, Date.now() - at) });
  },
});
queue.start();

/** What she has read or heard stays on the phone until the server has it, each piece once. */
export function reportChapter(event: Omit<Event, "eventId" | "msAgo">) {
  const eventId = newRequestId("chapter");
  queue.add({ ...event, eventId, at: Date.now() }, eventId);
  void queue.sendAll();
}
/** Before anybody asks how far she is. */
export const chapterProgressSent = () => queue.sendAll();

const mostSeconds = 60;

/** Whole seconds of what has been counted, as many as one report may hold; the rest stays for the next. */
function take(counted: { ms: number }) {
  const seconds = Math.min(mostSeconds, Math.floor(counted.ms / 1000));
  counted.ms -= seconds * 1000;
  return seconds;
}

/* How long a recording was heard. It may sound on when the page is left, so this isn't the page's affair. */
const heard = { key: "", track: "", ms: 0 };
let since = 0;
function settle() {
  if (since) heard.ms += Math.max(0, Date.now() - since); // clocks are put right
  since = 0;
}
watch(
  () => {
    const { status, key, track } = readAloudState.value;
    return status === "playing" && track ? { key, track } : undefined;
  },
  (now) => {
    settle();
    if (!now) return;
    if (now.key !== heard.key || now.track !== heard.track) Object.assign(heard, now, { ms: 0 });
    since = Date.now();
  },
  { flush: "sync" },
);
/** The seconds since it was asked last, of which recording, and how far that has come. */
export function takeHeard(key: string) {
  if (heard.key !== key) return undefined;
  if (since) {
    settle();
    since = Date.now();
  }
  const audioPositionMs = Math.round(readAloudController.heardTo() * 1000);
  return { seconds: take(heard), audioTrackId: heard.track, audioPositionMs };
}

/** She hasn't turned a page or touched a word for so long: who knows whether she still reads. */
const readsOnMs = 30_000;

/** How long a page was read: while it is in sight, and not much longer than she last touched it. */
export function createReadingClock(now = Date.now) {
  const read = { ms: 0 };
  let touchedAt = -Infinity;
  let lookedAt = now();
  return {
    touched: () => void (touchedAt = now()),
    /** She comes back to the page; whether she reads, her next touch will show. */
    begin: () => void ([touchedAt, lookedAt] = [-Infinity, now()]),
    /** To be told each second, and whenever the page comes or goes. A phone that slept in between has read nothing. */
    tick(isInSight: boolean) {
      const passed = now() - lookedAt;
      lookedAt = now();
      if (isInSight && lookedAt - touchedAt < readsOnMs) read.ms += Math.max(0, Math.min(passed, 2000));
    },
    take: () => take(read),
  };
}
