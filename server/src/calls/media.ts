import type { Server } from "./ground/server.ts";

export function mediaRoutes(_server: Server) {}
