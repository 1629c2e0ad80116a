import type { Call } from "./call.ts";

export const mediaCalls = {} as const satisfies Record<string, Call>;
