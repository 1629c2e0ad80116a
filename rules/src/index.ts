export * from "./familiarity.ts";
