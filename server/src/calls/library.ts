import type { Server } from "./ground/server.ts";

export function libraryRoutes(_server: Server) {}
