/** Where the bench's own server listens. */
export const port = Number(process.env.BENCH_PORT ?? 8179);

export type Reply = { status: number; datas: unknown; message: string };
/** One call of Zolu's. It fails when the server is gone, or on its way down. */
export async function callPet(token: string, action: string, body: object): Promise<Reply> {
  const reply = await fetch(`http://127.0.0.1:${port}/kq/seed/zolu/${action}`, {
    method: "POST",
    headers: { "content-type": "application/json", kqkey: token },
    body: JSON.stringify(body),
  });
  const answer = (await reply.json()) as Reply;
  if (answer.status === 5000) throw new Error(answer.message);
  return answer;
}
