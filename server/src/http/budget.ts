import { status } from "@velmo/protocol";
import type { FastifyInstance, FastifyRequest } from "fastify";
import { isIPv6 } from "node:net";
import { Refusal } from "./refusal.ts";

declare module "fastify" {
  interface FastifyRequest {
    /** Who pays for a request's work and stands in line for it: a learner, or an address without a login. */
    asker: string;
    /**
     * Before work begins: about how many milliseconds of one core it takes. Refuses whoever has used up hers. What has a
     * purse of its own goes on when all others are empty.
     */
    spend(ms: number, purse?: "words"): void;
    /** So much of a reply has gone out. */
    sent(signs: number): void;
  }
}

/** What a learner keeps for good costs her by its length, so that nobody fills the disk. */
export const msToKeep = (text = "") => text.length / 100;

type Allowance = { mostMs: number; msASecond: number };
/** A day's study takes some seconds of work. */
const aLearner: Allowance = { mostMs: 60_000, msASecond: 100 };
/** A class of sixty that opens the app together, before anybody has signed in. Sounds are asked for without a login too. */
const anAddress: Allowance = { mostMs: 600_000, msASecond: 500 };

/**
 * What each asker has spent in this process lately, so that nobody takes the server away from the others. Work is told
 * by what is asked, sent and received, not by the clock: on a slow day it costs nobody more.
 */
export class Budget {
  private readonly accounts = new Map<string, { ms: number; at: number }>();
  private readonly now: () => number;
  constructor(now: () => number = Date.now) {
    this.now = now;
  }

  private spentBy(asker: string) {
    const { ms, at } = this.accounts.get(asker) ?? { ms: 0, at: 0 };
    return Math.max(0, ms - ((this.now() - at) / 1000) * allowanceOf(asker).msASecond);
  }

  isUsedUp(asker: string) {
    return this.spentBy(asker) > allowanceOf(asker).mostMs;
  }

  add(asker: string, ms: number) {
    const spent = this.spentBy(asker) + ms;
    this.accounts.delete(asker); // so that the newest stand last
    this.accounts.set(asker, { ms: spent, at: this.now() });
    for (const other of this.accounts.keys()) {
      if (this.spentBy(other)) break;
      this.accounts.delete(other);
    }
  }
}

const allowanceOf = (asker: string) => (asker.startsWith("learner ") ? aLearner : anAddress);

/** With IPv6 one line has more addresses than anybody can count; they share their first half. */
const lineOf = (address: string) => (isIPv6(address) ? address.split(":", 4).join(":") : address);

const bytesAMs = { received: 20_000, sent: 20_000 };

export function keepBudget(http: FastifyInstance, budget = new Budget()) {
  http.decorateRequest("asker", "");
  http.decorateRequest("spend", function (this: FastifyRequest, ms: number, purse?: string) {
    const who = purse ? `${this.asker} for ${purse}` : this.asker;
    if (budget.isUsedUp(who)) throw new Refusal("操作太频繁，请稍后再试", status.failed);
    budget.add(who, ms);
  });
  http.decorateRequest("sent", function (this: FastifyRequest, signs: number) {
    budget.add(this.asker, signs / bytesAMs.sent);
  });
  http.addHook("onRequest", async (request) => {
    request.asker = `address ${lineOf(request.ip)}`;
  });
  http.addHook("onSend", async (request, reply, payload) => {
    // The app's files and pictures cost next to nothing, and everybody needs them.
    if (!request.url.startsWith("/kq/")) return payload;
    const received = Number(request.headers["content-length"] ?? 0);
    budget.add(request.asker, received / bytesAMs.received);
    if (typeof payload === "string") request.sent(payload.length);
    return payload;
  });
}
