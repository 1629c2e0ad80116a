import type { Server } from "./shared/server.ts";

const freshMs = 1000;

/** For whoever watches over the server and starts it anew: 200 while it can do its work, 503 while the database is away. */
export function healthRoute({ http, db }: Pick<Server, "http" | "db">) {
  let last: { at: number; well: Promise<boolean> } | undefined;
  http.get("/health", async (_request, reply) => {
    if (!last || Date.now() - last.at > freshMs) last = { at: Date.now(), well: db.answers() };
    const well = await last.well;
    return reply
      .code(well ? 200 : 503)
      .header("cache-control", "no-store")
      .type("text/plain")
      .send(well ? "well" : "no database");
  });
}
