import { room } from "../../page";

/** What a stake leaves in her purse; nothing while nobody knows, or where it can't be paid. */
export function left(stake: number) {
  const coins = room.value.coins;
  return coins === null || !(stake <= coins) ? "" : `支付后还剩 金币 ${coins - stake}`;
}
