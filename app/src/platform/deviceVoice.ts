/**
 * The voices that the learner's own phone has. Good ones are better than any that we can ship, and work without a
 * network; but they fall silent when the screen locks, give no file, and tell no times in advance.
 */

export type SpokenLanguage = "uk" | "us" | "cn";
type Candidate = Pick<SpeechSynthesisVoice, "name" | "voiceURI" | "lang" | "localService" | "default">;

const tags: Record<SpokenLanguage, RegExp> = {
  uk: /^en[-_]GB/i,
  us: /^en[-_]US/i,
  cn: /^(?:zh|cmn)(?:[-_]Hans)?(?:[-_]CN)?$/i,
};

/** Joke and robot voices of Apple's systems, and engines that sound no better than ours. */
const poor =
  /espeak|pico|eloquence|\b(?:albert|bad news|bahh|bells|boing|bubbles|cellos|deranged|eddy|flo|fred|good news|grandma|grandpa|hysterical|jester|junior|kathy|organ|pipe organ|ralph|reed|rocko|sandy|shelley|superstar|trinoids|whisper|wobble|zarvox)\b/i;
const fine = /natural|neural|premium|enhanced|siri|高级|优化|增强/i;

/** The higher the better; below 0 ours is better. */
export function worth({ name, voiceURI, lang, localService, default: isDefault }: Candidate, language: SpokenLanguage) {
  if (!tags[language].test(lang)) return -100;
  const names = `${name} ${voiceURI}`;
  if (poor.test(names)) return -50;
  // A voice from the network is silent in a tunnel, and many are blocked in China; only the best are worth a try.
  return (fine.test(names) ? 8 : 0) + (localService ? 5 : -6) + (isDefault ? 1 : 0) - (/compact/i.test(names) ? 2 : 0);
}

export function bestVoice<V extends Candidate>(voices: readonly V[], language: SpokenLanguage): V | undefined {
  return voices
    .map((voice) => ({ voice, points: worth(voice, language) }))
    .filter(({ points }) => points >= 0)
    .sort((a, b) => b.points - a.points)[0]?.voice;
}

const synthesis = (globalThis as { speechSynthesis?: SpeechSynthesis }).speechSynthesis;
// Lists come late, in pieces, and on some phones without any event: asking once sets it going.
synthesis?.getVoices();
// iPhones speak only once they have been asked to while a finger was on the page.
if (synthesis) addEventListener("pointerup", unlock, { once: true, capture: true });
function unlock() {
  const silence = new SpeechSynthesisUtterance(" ");
  silence.volume = 0;
  if (!synthesis!.speaking) synthesis!.speak(silence);
}

// Held here: some browsers forget an utterance that nobody else holds, and with it its end.
let spoken: SpeechSynthesisUtterance | undefined;
let endLast: (wasSaid: boolean) => void = () => undefined;
let newest = 0;
/** How often in a row nothing was heard. A phone that can't speak isn't waited for again and again. */
let misses = 0;

const startsWithinMs = 1200;
/** What slow speech can take. Some phones never tell the end. */
const longestMs = (text: string, language: SpokenLanguage) => 4000 + text.length * (language === "cn" ? 500 : 150);
const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

const voiceFor = (language: SpokenLanguage) =>
  synthesis && misses < 2 && !document.hidden ? bestVoice(synthesis.getVoices(), language) : undefined;
/** Then nobody has to fetch what it says. */
export const speaksOnDevice = (language: SpokenLanguage) => voiceFor(language) !== undefined;

/** Answers when it has been said, or stopped; false when the phone has no good voice or stays silent. */
export async function sayOnDevice(
  text: string,
  language: SpokenLanguage,
  rate = 1,
  heard?: () => void,
): Promise<boolean> {
  const voice = voiceFor(language);
  if (!synthesis || !voice) return false;
  stopDevice();
  const mine = newest;
  if (synthesis.speaking || synthesis.pending) {
    synthesis.cancel();
    await pause(60); // What is said straight after a stop is swallowed by Chrome and Safari.
    if (mine !== newest) return true;
  }
  const wasSaid = await new Promise<boolean>((resolve) => {
    const utterance = new SpeechSynthesisUtterance(text);
    Object.assign(utterance, { voice, lang: voice.lang, rate: 0.9 * rate });
    spoken = utterance;
    let hasStarted = false;
    const end = (said: boolean) => {
      clearTimeout(silent);
      clearTimeout(endless);
      if (spoken === utterance) spoken = undefined;
      resolve(said);
    };
    const giveUp = (said: boolean) => {
      synthesis.cancel();
      end(said);
    };
    endLast = end;
    utterance.onstart = () => {
      hasStarted = true;
      heard?.();
    };
    utterance.onend = () => end(true);
    utterance.onerror = ({ error }) => {
      if (error === "not-allowed") misses--; // it only waits for her first tap
      // "Interrupted" is our own stop; anything else means that nothing was heard.
      end(error === "interrupted" || error === "canceled");
    };
    // In some built-in browsers nothing happens at all.
    const silent = setTimeout(() => {
      if (hasStarted) return;
      if (synthesis.speaking) heard?.();
      else giveUp(false);
    }, startsWithinMs);
    const endless = setTimeout(giveUp, longestMs(text, language), true);
    synthesis.resume(); // It may still be paused from when the page was hidden.
    synthesis.speak(utterance);
  });
  misses = wasSaid ? 0 : misses + 1;
  return wasSaid;
}

export function stopDevice() {
  newest++;
  if (!spoken) return;
  endLast(true);
  synthesis!.cancel();
}
