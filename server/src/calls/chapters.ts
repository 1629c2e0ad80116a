import type { Server } from "./ground/server.ts";

export function chaptersRoutes(_server: Server) {}
