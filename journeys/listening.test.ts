/*
 * Checks what the players really sound, and when, also while the page is hidden. `listenTo`
 * replaces each word's recording by a tone of two pitches and puts a script into the page that
 * takes over timers, the clock, the lock screen's keys and `play`. The `ear` sits in the path of
 * the sound, turns tones back into word numbers and fills `phone`, which the tests read and steer
 * from outside. `listenTo` has to run before the page is opened, since its script and routes act
 * on what loads afterwards. The last test has no ear and reads the media session instead.
 */
import type { Page } from "@playwright/test";
import { expect, test } from "./learner.ts";
import { ownBook } from "./practising.ts";

/** What a microphone beside the phone would tell, and a hand on its lock screen. */
type Phone = {
  /** The words that really sounded, and when each began. */
  heard: { word: number; at: number }[];
  /**
   * Renewed as long as a tone lasts, while `heard` gets one entry for a whole tone. This is what
   * tells sound from silence.
   */
  soundedAt: number;
  /**
   * The handlers that the app has registered for the lock screen, by action; `press` calls them.
   */
  keys: Record<string, (() => void) | null>;
  /**
   * The element that was last told to play.
   */
  player?: HTMLMediaElement;
  ear?: AudioContext;
  /** How much later it is than the computer thinks. */
  laterMs: number;
  /** In a pocket timers don't run. */
  inPocket: boolean;
  /**
   * Timeouts that came due in the pocket, in their order, waiting for `outOfPocket` to run them.
   */
  later: (() => void)[];
};
/**
 * Exists only inside the page, where the script of `listenTo` puts it on `window`. Use it in
 * functions given to `evaluate`, not in the test itself.
 */
declare const phone: Phone;

const player = "/pagesD/ipa_home/words/wordPlayer";
const rate = 24_000;
const toneSeconds = 0.4;
const restSeconds = 0.4;
/**
 * Word 57 sounds at 500 + 50 * 5 = 750 and 1200 + 100 * 7 = 1900 hertz. Up to word 109 the lower
 * pitch ends at 1000, so the two ranges never meet; the ear knows no higher word.
 */
const tens = (word: number) => 500 + 50 * Math.floor(word / 10);
const ones = (word: number) => 1200 + 100 * (word % 10);

/** Each word of the list sounds like a telephone key, so that it can be told from all others by ear. */
function tone(word: number, seconds = toneSeconds) {
  // A WAV header of 44 bytes, then two bytes a sample: 0.4 seconds are 9600 samples, so 19,244
  // bytes in all.
  const samples = Buffer.alloc(44 + 2 * rate * seconds);
  samples.write("RIFF\0\0\0\0WAVEfmt ", "latin1");
  samples.writeUInt32LE(samples.length - 8, 4);
  // The header's 32-bit fields: length of the format part, samples a second, bytes a second, and
  // bytes of sound.
  for (const [value, at] of [
    [16, 16],
    [rate, 24],
    [rate * 2, 28],
    [samples.length - 44, 40],
  ] as const)
    samples.writeUInt32LE(value, at);
  // The 16-bit ones: plain PCM, one channel, two bytes a frame, 16 bits a sample.
  for (const [value, at] of [
    [1, 20],
    [1, 22],
    [2, 32],
    [16, 34],
  ] as const)
    samples.writeUInt16LE(value, at);
  samples.write("data", 36);
  for (let at = 0; at < rate * seconds; at++) {
    const wave = [tens(word), ones(word)].map((pitch) => Math.sin((2 * Math.PI * pitch * at) / rate));
    // Two waves of 8000 add up to 16,000 at most, well inside 16 bits; `writeInt16LE` throws on a
    // value beyond them.
    samples.writeInt16LE(Math.round(8000 * (wave[0]! + wave[1]!)), 44 + 2 * at);
  }
  return samples;
}

/** Listens where sound is made, so that it misses nothing; tells which word it hears. */
function ear() {
  type Block = { port: MessagePort };
  // The text of this function is run in the audio worklet, so it may use nothing from the rest of
  // the module. That is why the pitches 500, 50, 1200 and 100 are written out again below and must
  // change together with `tens` and `ones`.
  const scope = globalThis as unknown as {
    sampleRate: number;
    currentTime: number;
    AudioWorkletProcessor: new () => Block;
    registerProcessor: (name: string, processor: unknown) => void;
  };
  // How strongly one pitch is present: the samples are compared with a cosine and a sine of it.
  // Taking both makes it indifferent where in the wave the block begins. A pure wave gives half
  // its height, so a tone at full volume gives about 0.12.
  const power = (samples: number[], pitch: number) => {
    let [real, imaginary] = [0, 0];
    samples.forEach((sample, at) => {
      const turn = (2 * Math.PI * pitch * at) / scope.sampleRate;
      real += sample * Math.cos(turn);
      imaginary += sample * Math.sin(turn);
    });
    return Math.hypot(real, imaginary) / samples.length;
  };
  // The place of the loudest of eleven pitches, or -1 when even that one is too faint, as in a
  // rest. Eleven are needed for the tens of words 100 to 109.
  const strongest = (samples: number[], first: number, step: number) => {
    const powers = Array.from({ length: 11 }, (_, place) => power(samples, first + step * place));
    const most = Math.max(...powers);
    return most > 0.03 ? powers.indexOf(most) : -1;
  };
  scope.registerProcessor(
    "ear",
    class extends scope.AudioWorkletProcessor {
      private samples: number[] = [];
      private last = 0;
      process([into]: Float32Array[][], [out]: Float32Array[][]) {
        const sound = into?.[0];
        // Nothing comes in while no sound is fed. Returning true keeps the processor alive for
        // what follows.
        if (!sound) return true;
        // Hands the sound on unchanged, because the ear stands between the player and the
        // loudspeaker.
        out![0]!.set(sound);
        this.samples.push(...sound);
        // Sound comes in pieces of 128 samples, so 32 of them make a block. At 48,000 samples a
        // second that is about 85 ms, and a tone of 0.4 seconds lasts for more than four blocks.
        if (this.samples.length < 4096) return true;
        const [ten, one] = [strongest(this.samples, 500, 50), strongest(this.samples, 1200, 100)];
        // Places 5 and 7 give 57. Zero stands for no word, which is why the lists in these tests
        // begin at 1.
        const word = ten < 0 || one < 0 ? 0 : ten * 10 + one;
        // Two blocks agree: where one tone ends and the next begins there may be something between them.
        if (word && word === this.last) this.port.postMessage([word, scope.currentTime]);
        this.last = word;
        this.samples = [];
        return true;
      }
    },
  );
}

async function listenTo(page: Page) {
  // From a word's spelling, and from its number as text, to its number, since the addresses of
  // sounds use the one or the other.
  const numbers = new Map<string, number>();
  await page.route("**/kq/seed/word/detail/ids/v2", async (route) => {
    const answer = await route.fetch();
    const { datas } = (await answer.json()) as { datas: { list: { id: number; word: string }[] } };
    // Noted before the answer goes on to the page, so the page can't ask for a sound whose number
    // isn't known yet.
    for (const { id, word } of datas.list) numbers.set(word, id).set(String(id), id);
    await route.fulfill({ response: answer });
  });
  await page.route(/\/pronounce\/base|\/split\/uk\//, async (route) => {
    const { pathname, searchParams } = new URL(route.request().url());
    // The spelling from the query, or else the number before `.mp3`. A sound that belongs to no
    // known word is cut off, so nothing but tones is heard.
    const word = numbers.get(searchParams.get("word") ?? /(\d+)\.mp3$/.exec(pathname)?.[1] ?? "");
    await (word ? route.fulfill({ body: tone(word), contentType: "audio/wav" }) : route.abort());
  });
  await page.addInitScript(
    ([earWorklet, restSeconds]) => {
      const seen: Phone = { heard: [], soundedAt: 0, laterMs: 0, keys: {}, inPocket: false, later: [] };
      Object.assign(window, { phone: seen });

      // The real timers are taken aside first, as the replacements below are built on them.
      const { setTimeout: wait, setInterval: repeat } = window;
      const unlessInPocket = (run: TimerHandler) => () => {
        const call = run as () => void;
        if (seen.inPocket) seen.later.push(call);
        else call();
      };
      // Returns the real timer's number, so `clearTimeout` still works until the time has come.
      // One that comes due in the pocket is put off, not lost.
      window.setTimeout = ((run: TimerHandler, ms?: number, ...about: unknown[]) =>
        wait(
          unlessInPocket(() => (run as (...about: unknown[]) => void)(...about)),
          ms,
        )) as typeof setTimeout;
      // Ticks in the pocket are dropped and not made up for, unlike timeouts.
      window.setInterval = ((run: () => void, ms?: number) =>
        repeat(() => seen.inPocket || run(), ms)) as typeof setInterval;

      const { now } = Date;
      Date.now = () => now() + seen.laterMs;
      // Only stored, so that a test can press the keys itself.
      navigator.mediaSession.setActionHandler = (key, run) => void (seen.keys[key] = run as (() => void) | null);

      // eslint-disable-next-line @typescript-eslint/unbound-method
      const { play } = HTMLMediaElement.prototype;
      // A `function` and not an arrow, since `this` must be the element that is played.
      HTMLMediaElement.prototype.play = function () {
        seen.player = this;
        // Built once, at the first play: an element can be tied to an audio source only a single
        // time.
        if (!seen.ear) {
          const out = (seen.ear = new AudioContext());
          const ear = URL.createObjectURL(new Blob([`(${earWorklet})()`], { type: "text/javascript" }));
          void out.audioWorklet.addModule(ear).then(() => {
            const listener = new AudioWorkletNode(out, "ear");
            out.createMediaElementSource(this).connect(listener).connect(out.destination);
            let last = { word: 0, at: 0 };
            listener.port.onmessage = ({ data: [word, at] }: { data: [word: number, at: number] }) => {
              seen.soundedAt = Date.now();
              // The same word again within `restSeconds` is the same tone going on. `last` moves
              // along with each report, so a long tone stays one entry, and a repetition after a
              // full rest becomes a new one.
              const goesOn = word === last.word && at - last.at < restSeconds;
              last = { word, at };
              if (goesOn) return;
              seen.heard.push({ word, at: Date.now() });
            };
          });
        }
        // An audio context may start suspended, and then the ear would hear nothing.
        void seen.ear.resume();
        return play.call(this);
      };
    },
    [String(ear), restSeconds] as const,
  );
}

// The ear is a script that the app doesn't bring along.
test.use({ bypassCSP: true });

const heard = (page: Page) => page.evaluate(() => phone.heard.map(({ word }) => word));
/**
 * Stops the timers first and then tells the page that it is hidden, so whatever the page does on
 * that event already meets stopped timers.
 */
const intoPocket = (page: Page) =>
  page.evaluate(() => {
    phone.inPocket = true;
    Object.defineProperty(document, "visibilityState", { value: "hidden", configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  });
const outOfPocket = (page: Page) =>
  page.evaluate(() => {
    phone.inPocket = false;
    // What was put off runs before the page hears that it is visible. `splice(0)` empties the
    // queue, so nothing runs twice.
    for (const run of phone.later.splice(0)) run();
    Object.defineProperty(document, "visibilityState", { value: "visible", configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  });
const numbers = (from: number, count: number) => Array.from({ length: count }, (_, place) => from + place);

/** Who opens the page by its address may have to tap: some browsers let no page begin by itself. */
async function begin(page: Page) {
  const play = page.getByRole("button", { name: "播放", exact: true });
  // Either button shows that the player is ready. A second later, 播放 still standing there means
  // that it didn't begin by itself.
  await expect(play.or(page.getByRole("button", { name: "暂停", exact: true }))).toBeVisible();
  await page.waitForTimeout(1000);
  if (await play.isVisible()) await play.click();
}
const press = (page: Page, key: string) => page.evaluate((pressed) => phone.keys[pressed]!(), key);

test("a hundred words in a pocket, each heard once", async ({ learner, page }) => {
  // A hundred words of 0.4 seconds with 0.4 seconds of rest take 80 seconds at the least, before
  // any loading.
  test.setTimeout(240_000);
  await listenTo(page);
  await learner.store("playerConfig", { intervalTime: restSeconds * 1000, playTrans: false });
  // Nine words more than are counted, so the list doesn't end while the test waits; 109 is also
  // the last word that the ear can tell.
  await learner.open(`${player}?wordIds=${numbers(1, 109).join("|")}`);
  await begin(page);
  await expect.poll(() => heard(page)).toContain(1);
  await intoPocket(page);
  await expect.poll(async () => (await heard(page)).length, { timeout: 200_000 }).toBeGreaterThanOrEqual(100);
  // The exact sequence: a word left out, doubled or out of turn breaks it. Words beyond the
  // hundredth may have sounded before the look.
  expect((await heard(page)).slice(0, 100)).toEqual(numbers(1, 100));
});

test("a list of which no word comes says so, and plays when it is tried again", async ({ learner, page }) => {
  const details = "**/kq/seed/word/detail/ids/v2";
  await page.route(details, (route) => route.fulfill({ status: 500 }));
  const screen = await learner.open(`${player}?wordIds=1|2`);
  await expect(screen.getByRole("alert")).toContainText("加载失败");
  // The list is asked for again on the same screen, without a reload.
  await page.unroute(details);
  await screen.getByRole("button", { name: "重新加载" }).click();
  await expect(screen).toContainText("你好");
});

test("from a unit without words she goes on to another, and sees none of the last one's", async ({ learner, page }) => {
  // The empty unit stands between two full ones, so she passes through it on her way.
  const { bookId } = await ownBook(learner, { 水果: ["apple"], 空: [], 动物: ["cat", "dog"] });
  const screen = await learner.visit(`/pagesD/ipa_home/words/wordPlayer?bookId=${bookId}`);
  const turnTo = async (unit: string) => {
    await screen.getByRole("button", { name: "单元" }).click();
    await page.getByRole("dialog").getByRole("button", { name: unit }).click();
  };
  await expect(screen).toContainText("apple");
  await turnTo("空");
  await expect(screen).toContainText("暂无单词内容");
  await turnTo("水果");
  await expect(screen).toContainText("apple");
  let arrives = () => {};
  // A gate: the words of the next unit wait until the test calls `arrives`.
  const isThere = new Promise<void>((resolve) => (arrives = resolve));
  await page.route("**/word/detail/ids/v2", async (route) => {
    await isThere;
    await route.continue();
  });
  await turnTo("动物");
  // The count is that of the new unit while its words are still held back. In just this gap the
  // old word must already be gone.
  await expect(screen).toContainText("1/2");
  await expect(screen).not.toContainText("apple");
  arrives();
  await expect(screen).toContainText("cat");
});

test("the lock screen moves, pauses and plays, and a call is only a pause", async ({ learner, page }) => {
  await listenTo(page);
  // Over and over, so that only she moves it.
  await learner.store("playerConfig", { curSetting: 3, playTimes: 100 });
  const screen = await learner.open(`${player}?wordIds=${numbers(1, 30).join("|")}`);
  await begin(page);
  const lastHeard = async () => (await heard(page)).at(-1);
  // Silence means that no tone was recognised for a second and a half, so the pauses between words
  // don't pass for it.
  const soundsNow = () => page.evaluate(() => Date.now() - phone.soundedAt < 1500);
  await expect.poll(lastHeard).toBe(1);
  await intoPocket(page);
  for (const [key, word] of [
    ["nexttrack", 2],
    ["nexttrack", 3],
    ["previoustrack", 2],
  ] as const) {
    await press(page, key);
    await expect.poll(lastHeard).toBe(word);
  }
  await press(page, "pause");
  await expect.poll(soundsNow).toBe(false);
  // While paused the key moves to word 3 but starts no sound; `play` then begins with that word.
  await press(page, "nexttrack");
  await page.waitForTimeout(2000);
  expect(await soundsNow()).toBe(false);
  await press(page, "play");
  await expect.poll(lastHeard).toBe(3);

  await page.evaluate(() => phone.player!.pause()); // a call, which the app can't tell from silence
  await expect.poll(soundsNow).toBe(false);
  await outOfPocket(page);
  // Visible again, the player goes on by itself, and with the word at which it was stopped.
  await expect.poll(soundsNow).toBe(true);
  expect(await lastHeard()).toBe(3);
  await expect(screen.getByRole("button", { name: "暂停" })).toBeVisible();
});

test("it falls silent when the time to sleep has come, to the second", async ({ learner, page }) => {
  await listenTo(page);
  // No Chinese, whose voice a busy server takes long for.
  await learner.store("playerConfig", { intervalTime: 200, playTrans: false });
  const screen = await learner.open(`${player}?wordIds=${numbers(1, 60).join("|")}`);
  await begin(page);
  await expect.poll(() => heard(page), { timeout: 60_000 }).toContain(1);
  await screen.getByRole("button", { name: "⌛️定时" }).click();
  // Taken before the tap, so what the tap itself lasts counts as part of the delay.
  const chosen = Date.now();
  await page.getByRole("button", { name: "15 分钟" }).click();
  // Matches 14:50 to 14:59, which leaves ten seconds for a slow start.
  await expect(screen.getByRole("timer")).toContainText("00:14:5");

  // Puts the page's clock on by 14:45, so of fifteen minutes fifteen seconds are left to wait.
  await page.evaluate(() => (phone.laterMs = 14 * 60_000 + 45_000));
  const before = (await heard(page)).length;
  await press(page, "nexttrack");
  await expect.poll(async () => (await heard(page)).length).toBeGreaterThan(before);
  // From here the page's own timers are stopped, so the end of the time has to be noticed without
  // them.
  await intoPocket(page);
  const isSilent = () => page.evaluate(() => phone.player!.paused);
  // Asked every 50 ms, because the gap between two looks goes into the measured time.
  await expect.poll(isSilent, { intervals: [50], timeout: 30_000 }).toBe(true);
  // Measured by the test's own clock, which wasn't put on; hence 15,000 ms are expected and not
  // fifteen minutes.
  const lasted = Date.now() - chosen;
  console.log("silent after", ((lasted - 15_000) / 1000).toFixed(2), "seconds more than chosen");
  expect(Math.abs(lasted - 15_000)).toBeLessThan(2000);
  await outOfPocket(page);
  await expect(screen.getByRole("timer")).toHaveCount(0);
  await expect(screen.getByRole("button", { name: "播放", exact: true })).toBeVisible();
});

test("a unit's sentences are read one after another, and what she taps comes first", async ({ learner, page }) => {
  await learner.store("senPlayerConfig", { senIntervalTime: 2000, playSpeed: 200 });
  const screen = await learner.open("/pagesA/ipa_home/wordDetail/bookSentence?from=5&bookId=101");
  const keys = screen.getByRole("contentinfo");
  // The sentence that the player reports to the lock screen, or an empty text before there is one.
  const current = () => page.evaluate(() => navigator.mediaSession.metadata?.album ?? "");
  await keys.getByRole("button", { name: "上一句" }).click();
  await learner.hears("已经是第一句");
  await keys.getByRole("button", { name: "播放句子" }).click();
  await expect.poll(current).toBe("It’s seven o’clock.");
  await keys.getByRole("button", { name: "下一句" }).click();
  await expect.poll(current).not.toBe("It’s seven o’clock.");

  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "⌛️定时" }).click();
  await page.getByRole("button", { name: "15 分钟" }).click();
  await expect(keys.getByRole("timer")).toBeVisible();
  // A tap on a sentence ends the reading of the unit: the key offers to play again, and the timer
  // goes with it.
  await screen.getByText("七点了。").click();
  await expect(keys.getByRole("button", { name: "播放句子" })).toBeVisible();
  await expect(keys.getByRole("timer")).toHaveCount(0);

  await screen.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "播放设置" }).click();
  // Refused with a message, since at least one of the two languages has to be read.
  await page.getByRole("switch", { name: "英文句子" }).click();
  await learner.hears("英文句子和中文翻译至少选择一项");
  await page.getByRole("switch", { name: "单元循环" }).click();
  // The two loops exclude each other, so turning on the second switches off the first.
  await page.getByRole("switch", { name: "整书循环" }).click();
  await expect(page.getByRole("switch", { name: "单元循环" })).not.toBeChecked();
  await page.getByRole("button", { name: "完成" }).click();
  expect(await page.evaluate(() => localStorage.getItem("senPlayerConfig"))).toContain('"unitPlay":true');
});
