import { calls, status, type Call, type Path, type Who } from "@velmo/protocol";
import type { FastifyRequest } from "fastify";
import type { Learner } from "../../areas/accounts/learner.ts";
import type { Queries } from "../../database/migrate.ts";
import { learnerOf } from "../../areas/accounts/sessions.ts";
import { asMeant } from "../../http/asMeant.ts";
import { begun, isLong, longReply } from "../../http/longReplies.ts";
import { Places } from "../../http/places.ts";
import { loginNeeded, notYours, Refusal } from "../../http/refusal.ts";
import type { Ask, Server } from "./server.ts";

/** Whether a signed-in learner may make this call, judged by what its body names. */
export type Right = (db: Queries, learner: Learner, body: unknown) => Promise<boolean>;
/** One for each word of `Who` that asks for more than a login. */
export type Rights = Record<Exclude<Who, "visitor" | "anybody" | "learner">, Right>;

const refusals: Partial<Record<Who, string>> = {
  leader: "只有组长可以这样做",
  member: "请先加入小组",
  guest: "请先加入小组",
  tutor: "只有组长可以查看其他人的学习",
};

/** Who is signed in, or else her address, where a whole class may stand. */
const placeOf = ({ headers: { kqkey }, asker }: FastifyRequest) => (kqkey ? `login ${String(kqkey)}` : asker);
const mostOf = (place: string) => (place.startsWith("login ") ? 4 : 60);

const smallBytes = 100_000;
const mostFromStrangers = 500_000;

/** A phone that has lost its network never takes its list, and must not wait for itself when it is back. */
const longestSendingMs = 3000;

/** Lays a call on its path: schema and rights first, then the area's answer, in an envelope. */
export function callsOn({ http, db, clock }: Omit<Server, "call">, rights: Rights): Server["call"] {
  const places = new Places(mostOf);
  return (path, answer) => {
    const { method = "POST", who, body, mostBytes } = calls[path] as Call;
    const isOpen = who === "visitor" || who === "anybody";
    http.route({
      method,
      url: path,
      schema: method === "POST" ? { body } : {},
      attachValidation: true,
      bodyLimit: mostBytes ?? (isOpen ? mostFromStrangers : undefined),
      // A large body is read only for who is signed in and hasn't used up her share.
      onRequest: async (request: FastifyRequest) => {
        const bytes = Number(request.headers["content-length"] ?? Infinity);
        if (method === "GET" || bytes <= smallBytes) return;
        if (!isOpen) {
          const learner = await learnerOf(db, request.headers.kqkey, clock());
          if (!learner) throw loginNeeded();
          request.asker = `learner ${learner.id}`;
        }
        request.spend(0);
      },
      handler: async (request: FastifyRequest, reply) => {
        if (method === "GET") request.body = {};
        if (request.validationError) request.body = asMeant(body, request.body);
        if (request.body === undefined) throw request.validationError!;
        const leave = await places.take(placeOf(request));
        let isSending = false;
        try {
          const now = clock();
          const learner = who === "visitor" ? undefined : await learnerOf(db, request.headers.kqkey, now);
          if (learner) request.asker = `learner ${learner.id}`;
          request.spend(1);
          if (who !== "visitor" && who !== "anybody") {
            if (!learner) throw loginNeeded();
            if (who !== "learner" && !(await rights[who](db, learner, request.body)))
              throw refusals[who] ? new Refusal(refusals[who]) : notYours();
          }
          const ask = { body: request.body, learner, db, now, request } as Ask<Path>;
          const datas = await begun(await (answer as (ask: Ask<Path>) => Promise<unknown>)(ask));
          const envelope = { status: status.ok, datas, message: "" };
          if (!isLong(datas)) return envelope;
          isSending = true;
          setTimeout(leave, longestSendingMs).unref();
          return reply
            .type("application/json; charset=utf-8")
            .send(longReply(envelope, (signs) => request.sent(signs)).once("close", leave));
        } finally {
          if (!isSending) leave();
        }
      },
    });
  };
}
