import type { Server } from "../../http/server.ts";

export function studyRoutes(_server: Server) {}
