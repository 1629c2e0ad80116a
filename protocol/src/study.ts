import type { Call } from "./call.ts";

export const studyCalls = {} as const satisfies Record<string, Call>;
