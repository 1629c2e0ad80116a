/*
 * Follows a learner through a film: finding it, hearing, keeping and saying its lines, leaving it
 * and coming back, also with a lost network, a hidden page, a slow phone or a second one. Besides
 * the screen, the tests ask the media elements themselves for time and pause. Where timing must be
 * exact, `tones` makes a sound with one pitch per line, `sendPart` serves it as the film, and
 * `listen` reports which pitch is heard. Routes and init scripts act on what loads later, so they
 * are set before the page opens.
 */
import type { Page, Route } from "@playwright/test";
import { expect, Learner } from "./learner.ts";
import { breathMs, test } from "./speaking.ts";

const film = "cook-01";
const study = `/pagesMedia/video/mediaStudy?id=${film}`;
const tab = "/pages/video/index";

type Line = { english: string; start: number; end: number };
/**
 * Asks the server directly, past any route set on the page, so these are the lines as the server
 * has them. Times are in seconds.
 */
async function linesOf(page: Page) {
  const reply = await page.request.post("/kq/seed/youtube/program/detail", { data: { videoId: film } });
  const { datas } = (await reply.json()) as { datas: { sentences: Line[]; video: { durationSecond: number } } };
  return { lines: datas.sentences, seconds: datas.video.durationSecond };
}

/** As a server sends a part of a file. */
function sendPart(route: Route, file: Buffer, contentType: string, most = Infinity) {
  // Without a range header the match is missing, `from` falls back to "0" and `to` stays
  // undefined, which gives the file from its start.
  const [, from = "0", to] = /bytes=(\d+)-(\d*)/.exec(route.request().headers().range ?? "") ?? [];
  const start = Number(from);
  // `end` is the first byte not sent, while the header names the last one that is: `bytes=0-99`
  // gives 0 and 100, a body of 100 bytes and "bytes 0-99". An open range such as `bytes=100-` runs
  // to the end of the file, or to `most` bytes if that is less. `most` must be above zero, or the
  // range would end before it starts.
  const end = Math.min(to ? Number(to) + 1 : file.length, start + most, file.length);
  return route.fulfill({
    status: 206,
    headers: {
      "accept-ranges": "bytes",
      "content-range": `bytes ${start}-${end - 1}/${file.length}`,
      "content-type": contentType,
    },
    body: file.subarray(start, end),
  });
}

/**
 * Samples per second, one channel. The ear's highest pitch is 400 + 70 × 29 = 2430 Hz, well under
 * the 8000 Hz that this rate can carry.
 */
const rate = 16_000;
/** Far enough apart to be told by ear. */
const pitchOf = (line: number) => 400 + 70 * line;

/** The film's sound with a tone of its own for each line, and silence between them. */
function tones(lines: Line[], seconds: number) {
  // 44 bytes of WAV header, then two bytes for each sample. The buffer starts out as zeros, so
  // whatever no line writes to is silence.
  const file = Buffer.alloc(44 + 2 * Math.ceil(rate * seconds));
  // The four zeros keep the place of the length, which the next line fills in: everything after
  // the first eight bytes.
  file.write("RIFF\0\0\0\0WAVEfmt ", "latin1");
  file.writeUInt32LE(file.length - 8, 4);
  // The format block: its own 16 bytes, plain PCM, one channel, the rate, bytes per second, bytes
  // per sample and bits per sample. The numbers must agree with each other and with the samples
  // written below.
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(rate * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write("data", 36);
  file.writeUInt32LE(file.length - 44, 40);
  // Samples are placed by their time in the film, so line times and tones fit exactly. A line that
  // ended after `seconds` would be written beyond the buffer and throw.
  for (const [index, { start, end }] of lines.entries())
    for (let at = Math.round(start * rate); at < end * rate; at++)
      file.writeInt16LE(Math.round(9000 * Math.sin((2 * Math.PI * pitchOf(index) * at) / rate)), 44 + 2 * at);
  return file;
}

/**
 * `askedAt` and `firstAt` are milliseconds of the page's own clock; `firstAt` stays 0 until a tone
 * is heard.
 */
type Ear = { heard: number[]; askedAt: number; firstAt: number };
/**
 * Only a type for the functions that run in the page, where `listen` puts the object on `window`.
 * Here in the test there is no such value.
 */
declare const ear: Ear;

/** Listens to what the film's element really plays: each block is the place of a line, or -1 for silence. */
async function listen(page: Page) {
  // This function is sent to the page as text, so it can't use `rate` or `pitchOf`. Their numbers
  // are repeated inside and must be changed together with them.
  await page.addInitScript(() => {
    const heard: Ear = { heard: [], askedAt: 0, firstAt: 0 };
    Object.assign(window, { ear: heard });
    // It is turned into text once more and runs in the audio thread, where neither the page nor
    // `heard` can be reached. Messages through the port are its one way out.
    const worklet = () => {
      const scope = globalThis as unknown as {
        sampleRate: number;
        AudioWorkletProcessor: new () => { port: MessagePort };
        registerProcessor: (name: string, processor: unknown) => void;
      };
      scope.registerProcessor(
        "ear",
        class extends scope.AudioWorkletProcessor {
          private samples: number[] = [];
          process([into]: Float32Array[][]) {
            this.samples.push(...(into?.[0] ?? []));
            // Sound comes in pieces of 128 samples, so four make a block. Returning true keeps the
            // processor alive while it collects.
            if (this.samples.length < 512) return true;
            // Measures how strongly each of 30 pitches is present. Sine and cosine together make
            // the result independent of where in the wave the block begins. 512 samples tell
            // pitches about 31 Hz apart, so steps of 70 are enough. A line beyond the thirtieth
            // would have no pitch here.
            const powers = Array.from({ length: 30 }, (_, line) => {
              let [real, imaginary] = [0, 0];
              this.samples.forEach((sample, at) => {
                const turn = (2 * Math.PI * (400 + 70 * line) * at) / scope.sampleRate;
                real += sample * Math.cos(turn);
                imaginary += sample * Math.sin(turn);
              });
              return Math.hypot(real, imaginary) / this.samples.length;
            });
            const most = Math.max(...powers);
            // A full tone has a height of 9000 / 32768, about 0.27, and measures about half of
            // that, 0.14. What stays under 0.03 counts as silence.
            this.port.postMessage(most > 0.03 ? powers.indexOf(most) : -1);
            this.samples = [];
            return true;
          }
        },
      );
    };
    // eslint-disable-next-line @typescript-eslint/unbound-method
    const { play } = HTMLMediaElement.prototype;
    // An element can be tied to an audio graph only once, and a second try throws, yet `play` is
    // called again and again.
    const known = new WeakSet();
    HTMLMediaElement.prototype.play = function () {
      if (this instanceof HTMLVideoElement && !known.has(this)) {
        known.add(this);
        const out = new AudioContext({ sampleRate: 16_000 });
        // The text is wrapped so that it calls itself when loaded. A script from such an address
        // is what `bypassCSP` below is needed for.
        const code = URL.createObjectURL(new Blob([`(${String(worklet)})()`], { type: "text/javascript" }));
        void out.audioWorklet.addModule(code).then(() => {
          const node = new AudioWorkletNode(out, "ear", { numberOfOutputs: 0 });
          // From here on the element's sound flows into the graph, so the ear gets what is really
          // played, changes of speed and cuts included.
          out.createMediaElementSource(this).connect(node);
          node.port.onmessage = ({ data }: MessageEvent<number>) => {
            if (data >= 0 && !heard.firstAt) heard.firstAt = performance.now();
            heard.heard.push(data);
          };
        });
      }
      return play.call(this);
    };
  });
}
/**
 * 0.032 seconds, which is also the finest step in which a length can be measured.
 */
const blockSeconds = 512 / rate;

test.describe("by ear", () => {
  // The ear is a script that the app doesn't bring along.
  test.use({ bypassCSP: true });

  test("a tapped line is heard at once, from its first sound to its last, and nothing of the next one", async ({
    learner,
    page,
  }) => {
    const { lines, seconds } = await linesOf(page);
    const sound = tones(lines, seconds);
    await page.route(`**/films/${film}.mp4*`, (route) => sendPart(route, sound, "audio/wav"));
    await listen(page);
    const screen = await learner.open(study);
    // Otherwise the film would run on into the next line, and the end of the tapped one couldn't
    // be measured.
    await screen.getByRole("button", { name: "自动播放，切换逐句播放" }).click();
    // The speeds stand in the order in which the key steps through them, one tap after each round.
    for (const [speed, places] of [
      [1, [3, 1]],
      [1.25, [4]],
      [1.5, [2]],
      [0.75, [5]],
    ] as const) {
      await expect(screen.getByRole("button", { name: `切换倍速，当前 ${speed} 倍` })).toBeVisible();
      for (const place of places) {
        const line = lines[place]!;
        // The line before has died away.
        await expect(screen.getByRole("button", { name: "播放", exact: true }).last()).toBeVisible();
        // The properties are changed and the object stays the same one, because the listener in
        // the page holds on to it.
        await page.evaluate(() => Object.assign(ear, { heard: [], firstAt: 0 }));
        // The tap is made inside the page, so it and the first tone are timed by one clock and the
        // test's own delay isn't counted.
        await page.evaluate((at) => {
          ear.askedAt = performance.now();
          document.querySelectorAll<HTMLElement>("[data-line]")[at]!.click();
        }, place);
        // The play key is also there before the line begins, so a tone must be heard first. Only
        // then does the key's return mean that the line is over.
        await expect.poll(() => page.evaluate(() => ear.firstAt)).toBeGreaterThan(0);
        await expect(screen.getByRole("button", { name: "播放", exact: true }).last()).toBeVisible();
        const { heard, askedAt, firstAt } = await page.evaluate(() => ear);
        const said = heard.filter((one) => one >= 0);
        // The first and last blocks may lie across an edge of the line, half tone and half
        // silence, and aren't judged.
        expect(new Set(said.slice(1, -1)), `${speed} times as fast`).toEqual(new Set([place]));
        // Back to film time. A line of 2 seconds at 1.5 times the speed sounds for 1.33 seconds,
        // some 42 blocks, and 42 × 0.032 × 1.5 gives 2.02.
        const lasted = said.length * blockSeconds * speed;
        console.log(
          `heard after ${Math.round(firstAt - askedAt)} ms, ${(lasted - line.end + line.start).toFixed(2)} s too long`,
        );
        expect(Math.abs(lasted - (line.end - line.start))).toBeLessThan(0.15);
        expect(firstAt - askedAt).toBeLessThan(400); // on a busy machine; a free one needs 40
      }
      await screen.getByRole("button", { name: /^切换倍速/ }).click();
    }
  });
});

const lineCalled = (screen: ReturnType<Learner["on"]>, words: string | RegExp) =>
  screen.locator("[data-line]").filter({ hasText: words }).first();
const current = (screen: ReturnType<Learner["on"]>) => screen.locator("[aria-current=true][data-line]");
/**
 * -1 while there is no video, so that a poll goes on waiting and doesn't throw. `isPlaying` does
 * throw then, and needs the element to be there.
 */
const timeOf = (page: Page) => page.evaluate(() => document.querySelector("video")?.currentTime ?? -1);
const isPlaying = (page: Page) => page.evaluate(() => !document.querySelector("video")!.paused);

test("she finds a film, hears a line again, keeps it, and it goes on while she looks around", async ({
  learner,
  page,
}) => {
  const home = await learner.open(tab);
  await home.getByRole("button", { name: /The Cook Who Forgets/ }).click();
  await page.getByRole("button", { name: /Pancakes Without/ }).click();
  const screen = learner.on(study);
  await expect.poll(() => timeOf(page)).toBeGreaterThan(1);
  await lineCalled(screen, "Thank you, Sam").click();
  await expect(current(screen)).toContainText("Thank you, Sam");
  await current(screen).getByRole("button", { name: "收藏" }).click();
  await learner.hears("已收藏");

  // Two quick taps mean the heart alone: the film waits where it was.
  const heardAt = await timeOf(page);
  await lineCalled(screen, "Pancakes, Rosa").dblclick();
  await learner.hears("已收藏");
  await expect(current(screen)).toContainText("Pancakes, Rosa");
  expect(await isPlaying(page)).toBe(false);
  expect(await timeOf(page)).toBeGreaterThan(heardAt - 0.2); // a jump back lands on a picture
  await screen.getByRole("button", { name: "播放", exact: true }).last().click();
  // A word that is pressed for long is looked up, and the film waits.
  await lineCalled(screen, "big bowl").getByRole("button", { name: /^bowl/ }).click({ delay: 700 });
  await expect(page.getByRole("dialog")).toContainText("碗");
  expect(await isPlaying(page)).toBe(false);
  await page.keyboard.press("Escape");
  await screen.getByRole("button", { name: "播放", exact: true }).last().click();

  await screen.getByRole("button", { name: "返回" }).click();
  const mini = home.getByRole("region", { name: "正在播放" });
  await expect(mini).toContainText("Pancakes Without");
  const before = await timeOf(page);
  // The study page has been left, so time that still moves on shows that the film plays behind the
  // small player.
  await expect.poll(() => timeOf(page)).toBeGreaterThan(before + 0.5);
  await mini.getByRole("button", { name: "暂停" }).click();
  expect(await isPlaying(page)).toBe(false);
  await mini.getByRole("button", { name: /Pancakes/ }).click();
  await expect(screen.getByRole("button", { name: "播放", exact: true }).first()).toBeVisible();
  // Coming back takes up the film near the place where it was paused and doesn't begin it anew.
  expect(Math.abs((await timeOf(page)) - before)).toBeLessThan(10);
  await expect(lineCalled(screen, "Thank you, Sam")).toHaveClass(/kept/);
  await screen.getByRole("button", { name: "返回" }).click();
  await mini.getByRole("button", { name: "关闭播放器" }).click();
  await expect(mini).toHaveCount(0);
});

test("a network that is lost in the middle of a film costs nothing but the wait", async ({ learner, page }) => {
  // As many bytes of the film as get through before the network is lost.
  const most = 350_000;
  let isLost = true;
  await page.route(`**/films/${film}.mp4*`, async (route) => {
    const [, from = "0"] = /bytes=(\d+)/.exec(route.request().headers().range ?? "") ?? [];
    // What lies beyond the limit fails, and what starts before it is cut off there: a request from
    // 100,000 gets 250,000 bytes. That also keeps the last argument of `sendPart` above zero.
    if (isLost && Number(from) >= most) return route.abort("internetdisconnected");
    const whole = await page.request.get(route.request().url());
    return sendPart(route, await whole.body(), "video/mp4", isLost ? most - Number(from) : Infinity);
  });
  const screen = await learner.open(study);
  await screen.locator("[data-line]").first().click(); // a browser may not let it begin by itself
  await expect.poll(() => timeOf(page)).toBeGreaterThan(1);
  await page.context().setOffline(true);
  // She hears on what has come already, then the film waits, and says so.
  await expect(screen.getByText(/^视频加载(中…|失败，点击重试)$/)).toBeVisible({ timeout: 60_000 });
  // The progress is read as a whole percentage from the label of the bar.
  const stoppedAt = Number(
    await screen
      .getByRole("img", { name: /已播放/ })
      .getAttribute("aria-label")
      .then((label) => /\d+/.exec(label!)![0]),
  );
  isLost = false;
  await page.context().setOffline(false);
  const { seconds } = await linesOf(page);
  const at = (stoppedAt * seconds) / 100;
  // If it stopped at 40 per cent of 200 seconds, `at` is 80. Passing 82 shows that new parts have
  // come, and staying under 100 that nothing much was skipped.
  await expect.poll(() => timeOf(page), { timeout: 60_000 }).toBeGreaterThan(at + 2);
  expect(await timeOf(page)).toBeLessThan(at + 20);
});

test("the other phone goes on where this one stopped, with the same hearts", async ({ learner, page, browser }) => {
  const { lines } = await linesOf(page);
  const screen = await learner.open(study);
  // The page shows a curved apostrophe where the data has a straight one, so the line is sought by
  // what comes after it. Below, in the data, the straight one fits.
  await lineCalled(screen, "s salt.").click();
  const at = lines.findIndex(({ english }) => english === "That's salt.");
  await expect.poll(() => timeOf(page)).toBeGreaterThan(lines[at]!.start + 0.5);
  // Pausing sends the place to the server. The waiting begins before the tap so that a quick
  // answer isn't missed, and the other phone opens only after it has come.
  const told = page.waitForResponse((reply) => reply.url().includes("relation/update"));
  await screen.getByRole("button", { name: "暂停" }).last().click();
  const stoppedAt = await timeOf(page);
  await told;
  // A busy machine may have come to the next line before it stopped.
  const keptLine = await screen
    .locator("[data-line]")
    .evaluateAll((slips) => slips.findIndex((slip) => slip.ariaCurrent === "true"));
  await current(screen).getByRole("button", { name: "收藏" }).click();
  await learner.hears("已收藏");

  // A page made this way shares no cookies or storage with the first one. Signed in with the same
  // number, it can have the place and the heart only from the server.
  const other = await browser.newPage();
  const phone = new Learner(other, learner.mobile);
  const there = await phone.open(study);
  await expect(current(there)).toBeVisible();
  await expect.poll(async () => Math.abs((await timeOf(other)) - stoppedAt)).toBeLessThan(1);
  await expect(there.locator("[data-line]").nth(keptLine)).toHaveClass(/kept/);
  await other.close();
});

test("on a phone four times as slow, with a slow network, a film begins within two seconds and its lines scroll without a halt", async ({
  learner,
  page,
}) => {
  const home = await learner.open(tab);
  const phone = await page.context().newCDPSession(page);
  await phone.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  // Latency is in milliseconds and throughput in bytes per second, so the film comes at 1.6
  // megabits a second.
  const slow = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 90_000 };
  await phone.send("Network.emulateNetworkConditions", slow);
  await page.waitForTimeout(3000); // she looks around first

  /** From the tap to the first picture that moves. */
  async function wait(title: RegExp) {
    await home.getByRole("button", { name: /The Cook Who Forgets/ }).click();
    const programme = page.getByRole("button", { name: title });
    await expect(programme).toBeVisible();
    // Tap and start are timed inside the page, and the listener is added before the tap. The video
    // element must already be there by then, before the film has been chosen.
    return programme.evaluate(
      (card: HTMLElement) =>
        new Promise<number>((resolve) => {
          const tappedAt = performance.now();
          const began = () => resolve(performance.now() - tappedAt);
          document.querySelector("video")!.addEventListener("playing", began, { once: true });
          card.click();
        }),
    );
  }
  // A busy machine is slow, not wrong: it may try again, with another film.
  const waits = [await wait(/Pancakes Without/)];
  for (const title of [/A Cake for Somebody/, /Tea for the Queen/]) {
    // Stops at the first film that is quick enough; the best of at most three waits is judged.
    if (waits.at(-1)! < 2000) break;
    await page.goBack();
    waits.push(await wait(title));
  }
  expect(Math.min(...waits)).toBeLessThan(2000);

  await expect(learner.on(study).locator("[data-line]").first()).toBeVisible();
  const halts = async () => {
    // Each call starts a list of its own. The loop of an earlier call runs on but writes to its
    // old list, so the counts don't mix.
    await page.evaluate(() => {
      const frames: number[] = [];
      const next = (now: number) => void (frames.push(now), requestAnimationFrame(next));
      requestAnimationFrame(next);
      Object.assign(window, { frames });
    });
    for (const yDistance of [-500, 400])
      await phone.send("Input.synthesizeScrollGesture", { x: 180, y: 450, yDistance, speed: 700 });
    return page.evaluate(() => {
      const { frames } = window as unknown as { frames: number[] };
      // The first frame has none before it and is left out. At 60 pictures a second two frames
      // take 33 ms, so more than 36 means that at least two were missed in a row or nearly so.
      return frames.filter((now, at) => at && now - frames[at - 1]! > 36).length;
    });
  };
  await expect.poll(halts, { timeout: 60_000 }).toBeLessThan(2);
});

/** What a phone's lock screen shows and offers, and which element sounds. */
type Pocket = { keys: Record<string, (() => void) | null>; sounds: () => { film: number; alone: number } };
declare const pocket: Pocket;

test("in a pocket the film is heard on, the lock screen steers it, and all of it counts", async ({ learner, page }) => {
  await page.addInitScript(() => {
    // Remembers all elements that were ever played, also those that aren't part of the document
    // and that a search there wouldn't find.
    const playing = new Set<HTMLMediaElement>();
    // eslint-disable-next-line @typescript-eslint/unbound-method
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      playing.add(this);
      return play.call(this);
    };
    const timeOf = (isFilm: boolean) =>
      [...playing].find((one) => !one.paused && one instanceof HTMLVideoElement === isFilm)?.currentTime ?? -1;
    const keys: Pocket["keys"] = {};
    Object.assign(window, { pocket: { keys, sounds: () => ({ film: timeOf(true), alone: timeOf(false) }) } });
    // A test can't press the keys of a lock screen, so the page's handlers are stored by name for
    // `press` to call. A handler that is taken back is stored as null.
    navigator.mediaSession.setActionHandler = (key, run) => void (keys[key] = run as (() => void) | null);
  });
  const { lines } = await linesOf(page);
  const screen = await learner.open(study);
  await screen.locator("[data-line]").nth(2).click();
  await expect.poll(() => timeOf(page)).toBeGreaterThan(lines[2]!.start + 0.3);
  const turn = (state: "hidden" | "visible") =>
    page.evaluate((wanted) => {
      Object.defineProperty(document, "visibilityState", { value: wanted, configurable: true });
      Object.defineProperty(document, "hidden", { value: wanted === "hidden", configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    }, state);
  const sounds = () => page.evaluate(() => pocket.sounds());
  const press = (key: string) => page.evaluate((pressed) => pocket.keys[pressed]!(), key);

  const before = await timeOf(page);
  await turn("hidden");
  // The sound moves from the video to an element of its own, and goes on from the same place. For
  // a moment both may play, so the film's silence is waited for separately.
  await expect.poll(async () => (await sounds()).alone).toBeGreaterThan(before + 0.5);
  await expect.poll(async () => (await sounds()).film).toBe(-1);
  expect(await page.evaluate(() => navigator.mediaSession.metadata?.title)).toContain("Pancakes");
  await press("nexttrack");
  // The first line that starts more than three seconds after the place where she put the phone
  // away; four steps forward in all must lead past its start.
  const later = lines.findIndex(({ start }) => start > before + 3);
  for (let at = 0; at < 3; at++) await press("nexttrack");
  await expect.poll(async () => (await sounds()).alone).toBeGreaterThan(lines[later]!.start);
  await press("pause");
  await expect.poll(async () => (await sounds()).alone).toBe(-1);
  await press("play");
  await expect.poll(async () => (await sounds()).alone).toBeGreaterThan(0);
  const { alone } = await sounds();

  await turn("visible");
  // On the way back the film takes over at the place the sound had reached, not where the picture
  // was left.
  await expect.poll(async () => (await sounds()).film).toBeGreaterThan(alone);
  await expect.poll(async () => (await sounds()).alone).toBe(-1);
  await screen.getByRole("button", { name: "暂停" }).last().click();
  const stoppedAt = await timeOf(page);
  await page.reload();
  await expect.poll(async () => Math.abs((await timeOf(page)) - stoppedAt)).toBeLessThan(1.5);

  // It ends in the pocket. When she looks again, one tap is enough to see it anew.
  await turn("hidden");
  await expect.poll(async () => (await sounds()).alone).toBeGreaterThan(0);
  // As many steps as there are lines lead past the end from any of them.
  for (let at = 0; at < lines.length; at++) await press("nexttrack");
  await expect.poll(() => page.evaluate(() => navigator.mediaSession.playbackState)).toBe("paused");
  await turn("visible");
  await screen.getByRole("button", { name: "播放", exact: true }).last().click();
  await expect.poll(async () => (await sounds()).film).toBeGreaterThan(0.5);
  // Under ten seconds means that it began anew and didn't stay at its end.
  expect((await sounds()).film).toBeLessThan(10);
});

test("line by line the next one sounds after the last has ended, and elsewhere the film goes on as ever", async ({
  learner,
  page,
}) => {
  const screen = await learner.open(study);
  await screen.getByRole("button", { name: "自动播放，切换逐句播放" }).click();
  await screen.locator("[data-line]").first().click();
  const plays = screen.getByRole("button", { name: "播放", exact: true }).last();
  for (const place of [1, 2]) {
    await expect(plays).toBeVisible(); // the line has ended
    await screen.getByRole("button", { name: "下句" }).click();
    await expect(screen.locator("[data-line]").nth(place)).toHaveAttribute("aria-current", "true");
    await expect.poll(() => isPlaying(page)).toBe(true);
  }
  await screen.getByRole("button", { name: "返回" }).click();
  // The same locator would still fit the old page, so it has to be gone before the film is visited
  // again.
  await screen.waitFor({ state: "hidden" });
  await learner.visit(study);
  // The key names the present way of playing: line by line was given up on leaving.
  await expect(screen.getByRole("button", { name: "自动播放，切换逐句播放" })).toBeVisible();
});

test("after a film the next one of its column is one tap away", async ({ learner, page }) => {
  const screen = await learner.open(study);
  await screen.locator("[data-line]").last().click();
  const next = screen.getByRole("button", { name: /^下一集/ });
  await expect(next).toBeInViewport();
  await next.click();
  // The offer belongs to the end of a film, and the new one has just begun.
  await expect(screen.getByRole("button", { name: /^下一集/ })).toBeHidden();
  await expect.poll(() => isPlaying(page)).toBe(true);
  await expect(page).not.toHaveURL(new RegExp(film));
});

test("two taps as fingers do them keep the line that was meant, though the list has moved", async ({
  learner,
  page,
}) => {
  const screen = await learner.open(study);
  await expect(screen.locator("[data-line]").nth(3)).toBeInViewport();
  // Measured once, before the first tap. The second goes to nearly the same spot on the glass,
  // whatever the list has put there since.
  const { x, y, height } = (await screen.locator("[data-line]").nth(3).boundingBox())!;
  const meant = await screen.locator("[data-line]").nth(3).textContent();
  // On a busy machine the second tap comes late, but it says when it was.
  const hand = await page.context().newCDPSession(page);
  // The browser wants the time of an input in seconds since 1970, and the page's clock gives
  // milliseconds.
  const now = (await page.evaluate(() => performance.timeOrigin + performance.now())) / 1000;
  // Two separate taps, the second 5 pixels beside and 0.12 seconds after the first. Both say that
  // they are a first click, so the browser itself makes no double click of them and the page has
  // to join them by their times.
  for (const [beside, seconds] of [
    [0, 0],
    [5, 0.12],
  ] as const)
    for (const type of ["mousePressed", "mouseReleased"] as const)
      await hand.send("Input.dispatchMouseEvent", {
        type,
        x: x + 60 + beside,
        y: y + height / 2,
        button: "left",
        clickCount: 1,
        timestamp: now + seconds,
      });
  await learner.hears("已收藏");
  await expect(screen.locator("[data-line].kept")).toHaveCount(1);
  await expect(screen.locator("[data-line].kept")).toHaveText(meant!);
});

test("a line that she says herself is scored, and keeps its score", async ({ speaker }) => {
  const learner = await speaker({ says: "native-busy" });
  const { page } = learner;
  // The first line gets the words that the recorded voice says, or the scorer would compare it
  // with another sentence. The old line's words and tokens go with its text.
  await page.route("**/kq/seed/youtube/program/detail", async (route) => {
    const reply = await route.fetch();
    const body = (await reply.json()) as { datas: { sentences: { english: string; tokens: object[] }[] } };
    Object.assign(body.datas.sentences[0]!, { english: "All circuits are busy now.", tokens: [], words: [] });
    await route.fulfill({ json: body });
  });
  const screen = await learner.open(study);
  await screen.getByRole("button", { name: "自动播放，切换逐句播放" }).click();
  await screen.getByRole("button", { name: "录音", exact: true }).click();
  const stop = screen.getByRole("button", { name: "停止录音" }).last();
  await expect(stop).toBeVisible();
  await page.waitForTimeout(breathMs + 2000);
  await stop.click();
  const mark = current(screen).getByRole("img", { name: /^评测 \d+ 分$/ });
  await expect(mark).toBeVisible({ timeout: 30_000 });
  // The scorer's mark isn't known beforehand, so the label is remembered and must be the same
  // after the reload.
  const said = await mark.getAttribute("aria-label");
  await expect(current(screen).locator(".letters .good").first()).toBeVisible();
  await screen.getByRole("button", { name: "回听" }).click();
  await expect(screen.getByRole("button", { name: "停止回听" })).toBeVisible();
  // Another line, and back: she can still hear herself.
  await expect(screen.getByRole("button", { name: "回听" })).toBeVisible();
  await screen.getByRole("button", { name: "下句" }).click();
  await screen.getByRole("button", { name: "上句" }).click();
  await screen.getByRole("button", { name: "回听" }).click();
  await expect(screen.getByRole("button", { name: "停止回听" })).toBeVisible();
  await page.reload();
  await expect(current(screen).getByRole("img", { name: said! })).toBeVisible();
});

test("a visitor who keeps a line signs in, and goes on where she was", async ({ learner, page }) => {
  const { lines } = await linesOf(page);
  const screen = await learner.visit(study);
  await lineCalled(screen, "s salt.").click();
  await current(screen).getByRole("button", { name: "收藏" }).click();
  await learner.logIn();
  // She taps the heart just once, before signing in; the wish has to be carried out afterwards
  // without a second tap.
  await expect(lineCalled(screen, "s salt.")).toHaveClass(/kept/);
  const at = lines.findIndex(({ english }) => english === "That's salt.");
  await expect.poll(() => timeOf(page)).toBeGreaterThan(lines[at]!.start);
});

test("who comes without a film gets a short one to try, which this phone remembers", async ({ learner, page }) => {
  const screen = await learner.open("/pagesMedia/video/mediaStudy");
  await expect(screen.locator("[data-line]")).toHaveCount(6);
  // A tablet on its side has room for both as well.
  await page.setViewportSize({ width: 1180, height: 820 });
  await expect(screen.locator("[data-line]").nth(2)).toBeInViewport();
  await page.setViewportSize({ width: 375, height: 812 });
  await screen.getByRole("button", { name: "自动播放，切换逐句播放" }).click();
  await screen.locator("[data-line]").nth(3).click();
  await expect(current(screen)).toContainText("Hi! I’m sorry");
  await current(screen).getByRole("button", { name: "收藏" }).click();
  await learner.hears("已收藏");
  // The same film as a text to read, opened without an id too. The line she was at and its heart
  // must have been kept from the visit before.
  await learner.visit("/pagesMedia/video/mediaStudy?mode=read");
  const line = screen.getByRole("article").locator("[aria-current=true]");
  await expect(line).toContainText("Hi! I’m sorry");
  await line.click();
  await line.getByRole("button", { name: "取消收藏" }).click();
  await learner.hears("已取消");
});
