import type { Static, TSchema } from "typebox";
import { Value } from "typebox/value";
import { log } from "../log.ts";

/** Any service with the common "chat completions" interface; `address` is that of the call itself. */
export type ModelService = { address: string | undefined; key: string; model: string; seconds: number };

/** After a failure it is left alone for a while, so that a learner waits for it once and not at every question. */
const restMs = 60_000;

/** Asks an outside model for a record. Nothing without one, and where it is slow, fails, or says what has another form. */
export function openOutsideModel({ address, key, model, seconds }: ModelService, whenItFails: string) {
  let restsUntil = 0;

  return async function ask<Form extends TSchema>(
    form: Form,
    task: string,
    material: string | object[],
    { patience = seconds, ...manner }: { patience?: number; temperature?: number } = {},
  ): Promise<Static<Form> | undefined> {
    if (!address || Date.now() < restsUntil) return undefined;
    try {
      const reply = await fetch(address, {
        method: "POST",
        headers: { "content-type": "application/json", ...(key && { authorization: `Bearer ${key}` }) },
        body: JSON.stringify({
          model,
          ...manner,
          messages: [
            { role: "system", content: task },
            { role: "user", content: material },
          ],
        }),
        signal: AbortSignal.timeout(Math.ceil(patience * 1000)),
      });
      if (!reply.ok) throw new Error(`answer ${reply.status}`);
      const { choices } = (await reply.json()) as { choices?: { message?: { content?: string } }[] };
      // Some wrap it as code, or think aloud first.
      const record: unknown = JSON.parse(/\{.*\}/s.exec(choices?.[0]?.message?.content ?? "")?.[0] ?? "null");
      if (!Value.Check(form, record)) throw new Error("it said something else than it was asked for");
      return record as Static<Form>;
    } catch (err) {
      restsUntil = Date.now() + restMs;
      log.warn({ err }, whenItFails);
      return undefined;
    }
  };
}
