/*
 * Checks which of a phone's voices wins for a language, and when speaking on the device is given
 * up. The choice is tested on plain lists, the speaking against a stubbed synthesis on fake
 * timers.
 */
import { expect, test, vi } from "vitest";
import { testBrowser } from "../core/testBrowser";

const voice = (name: string, lang: string, localService = true) => ({
  name,
  lang,
  localService,
  voiceURI: name,
  default: false,
});

testBrowser(() => null);
const { bestVoice } = await import("./deviceVoice");

test.each([
  ["the finest of a phone", "us", "Ava (Premium)"],
  ["never a joke voice, nor an American for a Briton", "uk", "Daniel"],
  ["Mandarin, not Cantonese", "cn", "Tingting"],
] as const)("%s", (_, language, chosen) => {
  // Points decide: Ava gets 8 + 5 = 13 and Samantha 5, while Bells falls to -50 and the Google
  // voice to -6, both below the bar of 0.
  const voices = [
    voice("Bells", "en-US"),
    voice("Samantha", "en-US"),
    voice("Ava (Premium)", "en-US"),
    voice("Google UK English Male", "en-GB", false),
    voice("Daniel", "en-GB"),
    voice("Sin-ji", "zh-HK"),
    voice("Tingting", "zh-CN"),
  ];
  expect(bestVoice(voices, language)?.name).toBe(chosen);
});

test("a robot, or a voice that a tunnel silences, isn't better than ours; the best ones of the network are", () => {
  expect(
    bestVoice([voice("eSpeak English", "en-US"), voice("Google US English", "en-US", false)], "us"),
  ).toBeUndefined();
  expect(bestVoice([voice("Microsoft Aria Online (Natural)", "en-US", false)], "us")).toBeDefined();
});

test("a phone that doesn't speak is given up after two tries, and whoever stops it is no failure", async () => {
  // The module looks up speechSynthesis once, while it loads, so it has to be loaded anew after
  // the stubs.
  vi.resetModules();
  vi.useFakeTimers();
  const asked = vi.fn();
  vi.stubGlobal("SpeechSynthesisUtterance", class {});
  vi.stubGlobal("speechSynthesis", {
    getVoices: () => [voice("Samantha", "en-US")],
    speak: asked,
    cancel() {},
    resume() {},
  });
  const { sayOnDevice, stopDevice } = await import("./deviceVoice");

  const stopped = sayOnDevice("apple", "us");
  await vi.advanceTimersByTimeAsync(10);
  stopDevice();
  expect(await stopped).toBe(true);

  // Speech has 1200 ms to start. Two misses in a row end the asking, so the third round is false
  // without a speak: with the stopped one that makes 3 calls.
  for (let time = 0; time < 3; time++) {
    const said = sayOnDevice("apple", "us");
    await vi.advanceTimersByTimeAsync(1500);
    expect(await said).toBe(false);
  }
  expect(asked).toHaveBeenCalledTimes(3);
  vi.useRealTimers();
});
