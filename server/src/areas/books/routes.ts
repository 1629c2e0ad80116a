import type { Server } from "../../http/server.ts";

export function bookRoutes(_server: Server) {}
