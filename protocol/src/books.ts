import type { Call } from "./call.ts";

export const bookCalls = {} as const satisfies Record<string, Call>;
