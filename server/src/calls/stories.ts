import type { Server } from "./ground/server.ts";

export function storiesRoutes(_server: Server) {}
