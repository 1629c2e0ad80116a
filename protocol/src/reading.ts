import type { Call } from "./call.ts";

export const readingCalls = {} as const satisfies Record<string, Call>;
