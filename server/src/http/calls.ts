import { calls, status, type Call, type Path } from "@velmo/protocol";
import type { FastifyRequest } from "fastify";
import { learnerOf } from "../areas/accounts/sessions.ts";
import { asMeant } from "./asMeant.ts";
import { loginNeeded, notYours } from "./refusal.ts";
import { ownsBook } from "./rights.ts";
import type { Ask, Server } from "./server.ts";

/** Lays a call on its path: schema and rights first, then the area's answer, in an envelope. */
export function callsOn({ http, db, clock }: Omit<Server, "call">): Server["call"] {
  return (path, answer) => {
    const { who, body } = calls[path] as Call;
    http.post(path, { schema: { body }, attachValidation: true }, async (request: FastifyRequest) => {
      if (request.validationError) request.body = asMeant(body, request.body);
      if (request.body === undefined) throw request.validationError!;
      const now = clock();
      const learner = who === "visitor" ? undefined : await learnerOf(db, request.headers.kqkey, now);
      if ((who === "learner" || who === "owner") && !learner) throw loginNeeded();
      if (who === "owner" && !(await ownsBook(db, learner!, request.body))) throw notYours();
      const ask = { body: request.body, learner, db, now, request } as Ask<Path>;
      return { status: status.ok, datas: await (answer as (ask: Ask<Path>) => Promise<unknown>)(ask), message: "" };
    });
  };
}
