/** Safari asks what a sound is for. */
type AudioSession = { type: "auto" | "playback" };
const session = (navigator as { audioSession?: AudioSession }).audioSession;

let context: AudioContext | undefined;
let sounding = 0;
let lastSaid: AudioBufferSourceNode | undefined;
let rest: ReturnType<typeof setTimeout> | undefined;
const restAfterMs = 30_000;

/** The one way out for sounds that are kept in memory. */
export const audioOut = () => (context ??= new AudioContext({ latencyHint: "interactive" }));

/** Answers when something can be heard. Before the first tap browsers keep silent, and this waits for it. */
export async function audioAwake() {
  const out = audioOut();
  if (out.state !== "running") await out.resume();
  return out;
}
// Phones wake it up only while a finger is on the page.
addEventListener("pointerup", () => void audioAwake().catch(() => undefined), { once: true, capture: true });

/** One for each rate: what a browser sets up for each new one it doesn't give back for long. */
const decoders = new Map<number, OfflineAudioContext>();

export async function decoded(answer: Response, rate = 48_000) {
  if (!answer.ok) throw new Error(`no sound: answer ${answer.status}`);
  const decoder = decoders.get(rate) ?? new OfflineAudioContext(1, 1, rate);
  decoders.set(rate, decoder);
  return decoder.decodeAudioData(await answer.arrayBuffer());
}

/**
 * Sounds at once. Answers with when it is over, how to end it early, and how many seconds of it have been heard.
 * What somebody says is also heard on an iPhone that is switched to silent; clicks and bells aren't.
 */
export function soundBuffer(
  buffer: AudioBuffer,
  volume: number,
  isSpeech = false,
  {
    from = 0,
    ...how
  }: { from?: number; playbackRate?: number; loop?: boolean; loopStart?: number; loopEnd?: number } = {},
) {
  const out = audioOut();
  const source = new AudioBufferSourceNode(out, { buffer, ...how });
  const gain = new GainNode(out, { gain: volume });
  source.connect(gain).connect(out.destination);
  clearTimeout(rest);
  sounding++;
  if (session && isSpeech) [session.type, lastSaid] = ["playback", source];
  const started = out.currentTime;
  source.start(0, from);
  const ended = new Promise<void>((resolve) => {
    source.onended = () => {
      // Or the microphone would stay deaf. A word that was cut off by the next one changes nothing.
      if (session && lastSaid === source) session.type = "auto";
      // An open way out costs a phone's battery, also in silence.
      if (--sounding === 0) rest = setTimeout(() => void out.suspend(), restAfterMs);
      resolve();
    };
  });
  return {
    ended,
    heard: () => out.currentTime - started,
    setVolume: (wanted: number) => void gain.gain.setTargetAtTime(wanted, out.currentTime, 0.08),
    stop() {
      // Cut off at once it would click.
      gain.gain.setTargetAtTime(0, out.currentTime, 0.005);
      source.stop(out.currentTime + 0.025);
    },
  };
}
