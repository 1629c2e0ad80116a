import type { Call } from "./call.ts";

export const tutorCalls = {} as const satisfies Record<string, Call>;
