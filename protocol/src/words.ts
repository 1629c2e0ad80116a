import type { Call } from "./call.ts";

export const wordCalls = {} as const satisfies Record<string, Call>;
