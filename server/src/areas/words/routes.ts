import type { Server } from "../../http/server.ts";

export function wordRoutes(_server: Server) {}
