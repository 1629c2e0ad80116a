import type { Call } from "./call.ts";

export const scenesCalls = {} as const satisfies Record<string, Call>;
