import { findInteraction } from "../../interactions";
import { isEquipSlot, isWearSlot, petLevel } from "../../state";

type Prize = { id: string; slot: string };
/** What she can do with it now. `why` he is still too young for it. */
export function prizeUse({ id, slot }: Prize): { text: string; isOff?: boolean } {
  const needed = isEquipSlot(slot) ? 3 : slot === "food" ? 2 : (slot === "play" && findInteraction(id)?.minLevel) || 1;
  if (petLevel() < needed) {
    const later = isEquipSlot(slot) ? "3级可装备" : slot === "food" ? "破壳后可干饭" : `${needed}级可玩`;
    return { text: `已收好 · ${later}`, isOff: true };
  }
  if (slot === "food") return { text: "去干饭" };
  if (slot === "play") return { text: "去逗逗" };
  return { text: slot === "tool" ? "装备鱼竿" : isWearSlot(slot) ? "给Zolu穿上" : "摆进小屋" };
}

const percent = (hundredths: number) => `${hundredths / 100}%`;
/** The server's numbers as they are, in words. */
export function oddsOf({ hiddenBasisPoints, poolSize }: { hiddenBasisPoints: number; poolSize: number }) {
  const hidden = hiddenBasisPoints > 0 ? `隐藏款 ${percent(hiddenBasisPoints)}` : "隐藏款当前概率 0%";
  const normal =
    poolSize > 0 ? `普通款 ${percent(10_000 - hiddenBasisPoints)}（${poolSize} 件等概率）` : "当前无普通款";
  return `每盒必得一件，永久物品不会重复。${hidden}，${normal}。`;
}
