import type { Call } from "./call.ts";

export const libraryCalls = {} as const satisfies Record<string, Call>;
