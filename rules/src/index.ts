export * from "./familiarity.ts";
export * from "./cloze.ts";
