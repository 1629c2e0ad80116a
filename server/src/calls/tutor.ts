import type { Server } from "./ground/server.ts";

export function tutorRoutes(_server: Server) {}
