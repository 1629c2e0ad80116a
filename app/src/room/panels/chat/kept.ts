import { readStored, removeStored, storedKeys, writeStored } from "../../../platform/storage";
import type { RoomRecord } from "../../state";

/** One exchange. Without an answer he never got to it. */
export type ChatTurn = { time: number; text: string; answer?: string };

/** Enough for months; the room's furniture is kept in the same store, and needs space too. */
const most = 300;

/** Names all that a learner keeps of her talks; "" as long as nobody knows who she is. */
export const historyOf = ({ account, guest }: Pick<RoomRecord, "account" | "guest">) =>
  guest ? "velmo.zoluChat.v1.guest:" : account ? `velmo.zoluChat.v1.account.${encodeURIComponent(account)}:` : "";

const timeOf = (key: string, prefix: string) => Number(/^\d+(?=\.)/.exec(key.slice(`${prefix}turn.`.length))?.[0] ?? 0);
const keysIn = (prefix: string) =>
  storedKeys(`${prefix}turn.`).sort(
    (one, other) => timeOf(one, prefix) - timeOf(other, prefix) || (one < other ? -1 : 1),
  );

/** All that is kept, the oldest first. What can't be read is left out. */
export function readTurns(prefix: string): (ChatTurn & { key: string })[] {
  const keys = keysIn(prefix);
  keys.splice(0, keys.length - most).forEach(removeStored);
  return keys.flatMap((key) => {
    const turn = readStored<ChatTurn>(key);
    return typeof turn?.text === "string" ? [{ ...turn, key }] : [];
  });
}

/** False when nothing can be kept on this phone, not even for the price of her oldest turns. */
export function keepTurn(prefix: string, key: string, turn: ChatTurn): boolean {
  if (writeStored(key, turn)) return true;
  const older = keysIn(prefix).filter((other) => other !== key);
  if (!older.length) return false;
  older.slice(0, 20).forEach(removeStored);
  return keepTurn(prefix, key, turn);
}
export const forgetTurn = removeStored;
