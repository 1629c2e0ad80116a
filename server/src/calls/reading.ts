import type { Server } from "./ground/server.ts";

export function readingRoutes(_server: Server) {}
