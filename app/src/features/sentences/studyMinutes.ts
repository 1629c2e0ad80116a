import type { FeatureCode, FeatureUsage } from "@velmo/protocol";

/** What she did, as a learner and her mother call it. Looking for things and setting them up is no study. */
const kinds: readonly { name: string; of: readonly FeatureCode[] }[] = [
  {
    name: "单词",
    of: [
      "WORD_STUDY",
      "UNIT_STUDY",
      "REVIEW",
      "INTEGRATED_PRACTICE",
      "WORD_GAME",
      "PHONETIC_STUDY",
      "LETTER_STUDY",
      "MY_WORD_BOOK",
      "PORTABLE_LISTENING",
      "SCENE_ENGLISH",
    ],
  },
  { name: "影片", of: ["VIDEO_STUDY", "LISTENING_PRACTICE"] },
  { name: "阅读", of: ["CURRENT_ARTICLE", "GRADED_READING", "THEME_STORY"] },
  { name: "句子", of: ["SENTENCE_STUDY", "MY_SENTENCE_BOOK", "SHADOWING"] },
  { name: "情景", of: ["SOCRATIC_STUDY"] },
];

/** Here her hands rest while she watches, listens or reads, so the page in front says how long, and not her taps. */
const quiet: readonly FeatureCode[] = [
  "VIDEO_STUDY",
  "LISTENING_PRACTICE",
  "PORTABLE_LISTENING",
  "CURRENT_ARTICLE",
  "GRADED_READING",
  "THEME_STORY",
  "SHADOWING",
  "SOCRATIC_STUDY",
];

/** Whole minutes of each kind; what took less than one isn't worth a word. */
export function minutesOf(usage: readonly FeatureUsage[]) {
  return kinds.flatMap(({ name, of }) => {
    const millis = usage
      .filter(({ featureCode }) => of.includes(featureCode))
      .map(({ featureCode, frontMillis, usedMillis }) => (quiet.includes(featureCode) ? frontMillis : usedMillis));
    const minutes = Math.round(millis.reduce((sum, one) => sum + one, 0) / 60_000);
    return minutes ? [{ name, minutes }] : [];
  });
}
