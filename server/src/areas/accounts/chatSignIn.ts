import { Refusal } from "../../http/refusal.ts";

/** Whose code it is: only who runs the server can ask the chat app, with the key that he has from it. */
export async function openIdOf(service: string | undefined, code: string): Promise<string> {
  const failed = new Refusal("登录未成功，请用手机号登录");
  if (!service) throw failed;
  const answer = await fetch(service, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ code }),
    signal: AbortSignal.timeout(10_000),
  })
    .then((reply) => (reply.ok ? (reply.json() as Promise<{ openId?: unknown }>) : undefined))
    .catch(() => undefined);
  if (typeof answer?.openId !== "string" || !answer.openId) throw failed;
  return answer.openId;
}
