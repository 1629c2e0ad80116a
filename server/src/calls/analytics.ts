import type { FastifyRequest } from "fastify";
import { Refusal } from "../http/refusal.ts";
import type { Server } from "./shared/server.ts";
import { studyShownTo } from "../areas/groups/rights.ts";
import { linkWindow, openWindow, storeEvents, usageOn, windowOf } from "../areas/analytics/events.ts";

const windowToken = (request: FastifyRequest) => request.headers["x-analytics-token"];
const appOf = (request: FastifyRequest) => String(request.headers.appid ?? "");

/** Events stay on the disk, so a visitor's cost more than the work of storing them. */
const msAnEvent = 30;

export function analyticsRoutes({ call }: Server) {
  call("/kq/analytics/mistake", async ({ body, learner, request }) => {
    request.spend(msAnEvent);
    const { message, at, page, build } = body;
    request.log.warn({ learner: learner?.id, message, at, page, build }, "a mistake in the app");
    return null;
  });

  call("/kq/analytics/batch", async ({ body, learner, db, now, request }) => ({
    results: await storeEvents(db, { accountId: learner.id, userNo: learner.userNo }, appOf(request), body.events, now),
  }));

  call("/kq/analytics/anonymous/session", ({ db, now }) => openWindow(db, now));

  call("/kq/analytics/anonymous/batch", async ({ body, db, now, request }) => {
    request.spend(body.events.length * msAnEvent);
    const window = await windowOf(db, windowToken(request), now);
    return { results: await storeEvents(db, window, appOf(request), body.events, now) };
  });

  call("/kq/analytics/identity/me", async ({ learner }) => ({ userNo: learner.userNo }));

  call("/kq/analytics/identity/link", async ({ body, learner, db, now, request }) => {
    if (body.userNo !== learner.userNo) throw new Refusal("账号已切换");
    await linkWindow(db, windowToken(request), learner.id, now);
    return null;
  });

  call("/kq/analytics/usage", async ({ body, learner, db }) => ({
    list: await usageOn(db, await studyShownTo(db, learner, body.userNo ?? ""), body.day),
  }));
}
