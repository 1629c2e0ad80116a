import { callTo } from "./callTo";
export const sendRecording = callTo("/kq/sent.eval");
export const askRecording = callTo("/kq/seed/word/eval/recording");
export const checkSpeechEvaluation = callTo("/kq/seed/word/eval/check");
export const speakAhead = callTo("/kq/seed/voice/ahead");
