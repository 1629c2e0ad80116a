import { callTo } from "./callTo";
export const sendRecording = callTo("/kq/sent.eval");
export const askRecording = callTo("/kq/seed/word/eval/recording");
