import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { refuseFaults } from "../accounts/names.ts";
import { petOf } from "./pet.ts";
import { pets } from "./tables.ts";

const longest = 16;

export async function nameRoom(turn: Queries, accountId: number, wish: string, now: Date) {
  const roomName = wish.trim();
  if (!roomName || [...roomName].length > longest) throw new Refusal(`小屋的名字要有 1 到 ${longest} 个字`);
  refuseFaults(roomName, "名字");
  await petOf(turn, accountId, now);
  await turn.update(pets).set({ roomName }).where(eq(pets.accountId, accountId));
}
