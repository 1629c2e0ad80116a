import type { Body } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { watch } from "vue";
import { updateChapterProgress } from "../../../core/calls/chapters";
import { createSubmitQueue } from "../../../core/submitQueue";
import { readAloudState } from "../../../study/readAloud";

type Event = Body<"/kq/seed/chapter-reading/progress/update">;

const queue = createSubmitQueue<Event>("chapter-progress", {
  async send(event) {
    await updateChapterProgress(event);
  },
});
queue.start();

/** What she has read or heard stays on the phone until the server has it, each piece once. */
export function reportChapter(event: Omit<Event, "eventId">) {
  const eventId = newRequestId("chapter");
  queue.add({ ...event, eventId }, eventId);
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

/* How long a text was heard. The voice reads on when the page is left, so this isn't the page's affair. */
const heard = { key: "", ms: 0 };
let since = 0;
function settle() {
  if (since) heard.ms += Date.now() - since;
  since = 0;
}
watch(
  () => readAloudState.value.status === "playing" && readAloudState.value.key,
  (key) => {
    settle();
    if (!key) return;
    if (key !== heard.key) [heard.key, heard.ms] = [key, 0];
    since = Date.now();
  },
  { flush: "sync" },
);
export function takeHeard(key: string) {
  if (heard.key !== key) return 0;
  if (since) {
    settle();
    since = Date.now();
  }
  return take(heard);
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
    /** To be told each second, and whenever the page comes or goes. A phone that slept in between has read nothing. */
    tick(isInSight: boolean) {
      const passed = now() - lookedAt;
      lookedAt = now();
      if (isInSight && lookedAt - touchedAt < readsOnMs) read.ms += Math.min(passed, 2000);
    },
    take: () => take(read),
  };
}
