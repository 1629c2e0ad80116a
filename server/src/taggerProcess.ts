import { letTaggerLearn } from "@velmo/content";

// It learns while `contentProcess.ts` makes the words, which don't need it.
await letTaggerLearn();
process.exit();
