import type { Body, Path, Reply } from "@velmo/protocol";
import { apiClient } from "../apiClient";

type PetPath = Extract<Path, `/kq/seed/zolu/${string}`>;
type PetCall = PetPath extends `/kq/seed/zolu/${infer Action}` ? Action : never;

/** A race's clock runs on while she waits, and these may be asked again. */
const hurried = new Set<PetCall>(["race-answer", "race-state"]);

/** Whatever Zolu's room asks of the server, by its name there. Everybody may look into the shop. */
export const postPetAction = <Action extends PetCall>(
  action: Action,
  body: Body<`/kq/seed/zolu/${Action}`>,
): Promise<Reply<`/kq/seed/zolu/${Action}`>> =>
  apiClient.post(
    `/kq/seed/zolu/${action}`,
    body,
    action === "catalog"
      ? { timeoutMs: 15_000, ignoreToken: true }
      : { timeoutMs: hurried.has(action) ? 8000 : 80_000 },
  );

/** Whether one may talk with him. */
export const getPetChatStatus = (platform: string) =>
  apiClient.post("/kq/seed/user/app/status/v2", { platform }, { timeoutMs: 10_000, ignoreToken: true });
