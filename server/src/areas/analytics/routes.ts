import type { Server } from "../../http/server.ts";

export function analyticsRoutes(_server: Server) {}
