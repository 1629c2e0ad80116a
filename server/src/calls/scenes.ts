import type { Server } from "./ground/server.ts";

export function scenesRoutes(_server: Server) {}
