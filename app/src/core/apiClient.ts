import type { Body, Path, Reply } from "@velmo/protocol";
import { ApiError } from "./ApiError";
import { accessToken } from "./session";

async function post<P extends Path>(path: P, body: Body<P>): Promise<Reply<P>> {
  const token = accessToken();
  const answer = await fetch(path, {
    method: "POST",
    headers: { "content-type": "application/json", ...(token && { kqkey: token }) },
    body: JSON.stringify(body),
  });
  const envelope = (await answer.json()) as { status: number; datas: Reply<P>; message: string };
  if (envelope.status !== 1001) throw new ApiError(envelope.status, envelope.message);
  return envelope.datas;
}

/** The one way to the study server. The path gives body and reply their types. */
export const apiClient = { post };
