import { expect, test, vi } from "vitest";
import { createPlayer } from "./player";

/** As browsers tell it: of each pause a moment later, and before the end as well. */
class Sound extends EventTarget {
  static last: Sound;
  paused = true;
  ended = false;
  constructor() {
    super();
    Sound.last = this;
  }
  async play() {
    this.paused = this.ended = false;
  }
  pause() {
    if (this.paused) return;
    this.paused = true;
    queueMicrotask(() => this.dispatchEvent(new Event("pause")));
  }
  end() {
    this.ended = this.paused = true;
    this.dispatchEvent(new Event("pause"));
    this.dispatchEvent(new Event("ended"));
  }
}

test("a recording is over when it ends, when the next one begins, and when a call takes the sound away", async () => {
  vi.stubGlobal("Audio", Sound);
  vi.stubGlobal("location", { href: "http://velmo.test/", origin: "http://velmo.test" });
  const player = createPlayer();
  const first = player.play("/first.mp3");
  const second = player.play("/second.mp3");
  expect(await first).toBe("stopped");
  await Promise.resolve(); // of the first one's pause the second hears nothing
  expect(player.playing.value).toBe(true);
  Sound.last.end();
  expect(await second).toBe("ended");
  const third = player.play("/third.mp3");
  Sound.last.pause();
  expect(await third).toBe("stopped");
});
