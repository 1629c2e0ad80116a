export * from "./familiarity.ts";
export * from "./cloze.ts";
export * from "./choiceOptions.ts";
export * from "./lookupTokens.ts";
export * from "./numbers.ts";
export * from "./subtitleTime.ts";
export * from "./requestId.ts";
export * from "./wordFilter.ts";
