import type { Call } from "./call.ts";

export const chaptersCalls = {} as const satisfies Record<string, Call>;
