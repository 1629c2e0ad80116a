/* One line opens these over whatever page is in front; back closes them first, and they go with their page. */
export { openWord, openWordList } from "./card/openWord";
export { askForOwnBooks, changeFamiliarity, toggleCollect } from "./marks/changeMarks";

/* What a learner has marked, the same on every page. */
export { default as WordMarkButtons } from "./marks/WordMarkButtons.vue";
export { askFamiliarity, familiarityFilters, type FamiliarityFilter } from "./marks/familiarityFilter";
export { familiarityIcon } from "./marks/familiarityIcon";
export { useTodaysWords } from "./marks/todaysWords";
export { wordMarks } from "./marks/wordMarks";
export { favouriteIs, marksOf, marksOutdated, marksRead, type WordMarks } from "./marks/wordStatus";
export { default as WordFamiliarPop } from "./marks/WordFamiliarPop.vue";

/* A word and what is known about it. */
export { default as CopybookWord } from "../../ui/CopybookWord.vue";
export { default as MarkedText } from "./MarkedText";
export { default as WordDetailUtil } from "./detail/WordDetailUtil.vue";
export { default as WordExamples } from "./WordExamples.vue";
export { default as WordMeanings } from "./WordMeanings.vue";
export { default as WordSounds } from "./WordSounds.vue";
export { default as WordSpelling } from "./WordSpelling.vue";
export { default as WordsSentenceItem } from "./WordsSentenceItem.vue";
export { cutAtFirst, useWordReading, type WordCut } from "./useWordReading";
export { readKnowledge } from "./wordKnowledge";
export { soundParts, syllableParts } from "./wordParts";
