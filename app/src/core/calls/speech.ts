import { callTo, seenCall } from "./callTo";

/* She has just spoken, or is about to: nobody waits longer for that. */
export const sendRecording = callTo("/kq/sent.eval", 25_000);
export const askRecording = callTo("/kq/seed/word/eval/recording");
export const checkSpeechEvaluation = callTo("/kq/seed/word/eval/check", 12_000);
export const speakAhead = callTo("/kq/seed/voice/ahead");
export const askSpeechUrl = seenCall("/kq/seed/sentence/audio/url");
