import { prepareTagger } from "@velmo/content";

// It learns while `contentProcess.ts` makes the words, which don't need it.
await prepareTagger();
process.exit();
