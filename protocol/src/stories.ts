import type { Call } from "./call.ts";

export const storiesCalls = {} as const satisfies Record<string, Call>;
