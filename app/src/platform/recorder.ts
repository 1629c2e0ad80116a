import { shallowReactive } from "vue";
import { makeRoom } from "./players";
import tap from "./recorderTap.ts?worker&url";
import { recordingRate, waveFile } from "./wave";

export type Recording = {
  /** A WAV file: 16 kHz, one channel. */
  file: Blob;
  seconds: number;
  /** Where a player finds it, until `forget`. */
  address: string;
  forget: () => void;
};

/** Somebody else records, or has only just stopped. */
export class RecorderBusy extends Error {}
/** The phone doesn't answer whether it may be used. */
export class RecorderSilent extends Error {}

/** What the phone's one microphone is doing; whoever opened it has it until it is closed. */
let isTaken = false;

/** Some phones never answer when they are asked for the microphone a second time. */
const openPatienceMs = 10_000;

/**
 * Opens the microphone, for one recording:
 *
 *     const recorder = await openRecorder(); // it listens from now on, so that no first letter is lost
 *     const recording = await recorder.record(20); // until `stop`, or 20 seconds
 *
 * It is free again as soon as it was stopped, cancelled or has failed, whatever the browser says or forgets to say.
 */
export async function openRecorder() {
  if (isTaken) throw new RecorderBusy();
  isTaken = true;
  const leave = makeRoom();
  /** How loud each moment was, 0 to 1; sixteen a second. */
  const levels = shallowReactive<number[]>([]);
  const parts: Float32Array[] = [];
  let stream: MediaStream | undefined;
  let audio: AudioContext | undefined;
  let isClosed = false;
  let finish: ((how: "stopped" | "cancelled" | "failed") => void) | undefined;

  function close() {
    if (isClosed) return;
    isClosed = true;
    isTaken = false;
    leave();
    document.removeEventListener("visibilitychange", hide);
    release();
  }
  function release() {
    for (const track of stream?.getTracks() ?? []) track.stop();
    void audio?.close().catch(() => undefined);
  }
  function end(how: "stopped" | "cancelled" | "failed") {
    close();
    finish?.(how);
  }
  /** Whoever turns to something else isn't overheard. */
  const hide = () => document.hidden && end("cancelled");
  document.addEventListener("visibilitychange", hide);

  function hear({ data }: MessageEvent<Float32Array>) {
    if (isClosed) return;
    parts.push(data);
    levels.push(loudness(data));
  }

  async function open() {
    stream = await navigator.mediaDevices.getUserMedia({
      audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true, autoGainControl: true },
    });
    audio = contextFor(stream);
    await audio.audioWorklet.addModule(tap);
    await audio.resume();
    const node = new AudioWorkletNode(audio, "recorder-tap", { numberOfOutputs: 0 });
    node.port.onmessage = hear;
    audio.createMediaStreamSource(stream).connect(node);
    // The cable was pulled, or a call came in.
    for (const track of stream.getTracks()) track.onended = () => end("failed");
    if (isClosed) release(); // the phone was put away, or she has given up, while the microphone was opening
  }
  let patience: ReturnType<typeof setTimeout> | undefined;
  try {
    const opening = open();
    opening.catch(() => undefined); // it may fail when nobody waits for it any more
    await Promise.race([
      opening,
      new Promise((_, refuse) => (patience = setTimeout(refuse, openPatienceMs, new RecorderSilent()))),
    ]);
  } catch (error) {
    close();
    throw error;
  } finally {
    clearTimeout(patience);
  }

  /** Undefined when it was cancelled. Fails when the microphone fell silent for good. */
  async function record(mostSeconds: number): Promise<Recording | undefined> {
    if (isClosed) return undefined;
    const limit = setTimeout(end, mostSeconds * 1000, "stopped");
    const deaf = setTimeout(() => parts.length || end("failed"), 2000);
    const how = await new Promise((resolve: NonNullable<typeof finish>) => (finish = resolve));
    clearTimeout(limit);
    clearTimeout(deaf);
    if (how === "cancelled") return undefined;
    if (how === "failed" || !parts.length) throw new Error("the microphone has given nothing");
    const sound = audio!.sampleRate === recordingRate ? parts : [await atOurRate(parts, audio!.sampleRate)];
    const file = waveFile(sound);
    const seconds = Math.round(sound.reduce((sum, { length }) => sum + length, 0) / recordingRate);
    const address = URL.createObjectURL(file);
    return { file, seconds, address, forget: () => URL.revokeObjectURL(address) };
  }

  /** At once after a silence; who taps while her last sound still rings is heard out. */
  const stop = () => void setTimeout(end, levels.slice(-3).some((level) => level > 0.1) ? 120 : 0, "stopped");
  return { levels, record, stop, cancel: () => end("cancelled") };
}
export type Recorder = Awaited<ReturnType<typeof openRecorder>>;

/** Some browsers take a microphone at its own rate only. */
function contextFor(stream: MediaStream) {
  const ours = new AudioContext({ sampleRate: recordingRate });
  try {
    ours.createMediaStreamSource(stream);
    return ours;
  } catch {
    void ours.close();
    return new AudioContext();
  }
}

async function atOurRate(parts: readonly Float32Array[], rate: number) {
  const length = parts.reduce((sum, part) => sum + part.length, 0);
  const offline = new OfflineAudioContext(1, Math.ceil((length * recordingRate) / rate), recordingRate);
  const buffer = new AudioBuffer({ length, sampleRate: rate });
  let at = 0;
  for (const part of parts) {
    buffer.copyToChannel(Float32Array.from(part), 0, at);
    at += part.length;
  }
  const source = new AudioBufferSourceNode(offline, { buffer });
  source.connect(offline.destination);
  source.start();
  return (await offline.startRendering()).getChannelData(0);
}

/** From a whisper (0) to close by (1), as an ear hears it. */
function loudness(samples: Float32Array) {
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  return Math.max(0, Math.min(1, (10 * Math.log10(power + 1e-9) + 55) / 50)) ** 1.5;
}
