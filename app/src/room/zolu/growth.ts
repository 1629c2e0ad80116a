import { readStored, writeStored } from "../../platform/storage";

/** Seen once for an account on each phone; `level` is the one that is celebrated. */
export type GrowthScene = { name: "hatch" | "grow" | "levelUp"; level: number };

const key = (what: "hatched" | "grown" | "levelCelebrated", account: string) => `velmo.zoluPet.${what}.${account}`;
const keptAs = { hatch: "hatched", grow: "grown" } as const;

/** Remembers what she has seen of his growing up. */
export function createGrowthMemory() {
  /** Where nothing can be stored, once while the page is open is enough. */
  const seenHere = new Set<string>();
  let whose = "";
  let celebrated = 3;
  let wasHatchling = false;
  /** She has seen the egg here, and not what came of it. */
  let knewEgg = false;

  function isSeen(scene: "hatch" | "grow") {
    const name = key(keptAs[scene], whose);
    return seenHere.has(name) || readStored(name) === "seen";
  }
  function celebrate(level: number) {
    celebrated = level;
    writeStored(key("levelCelebrated", whose), level);
  }

  /**
   * What is to be seen now, before anything else happens. Somebody whom this phone doesn't know has seen it elsewhere, if
   * she has met him: `hasMet`.
   */
  function due(level: number, account: string, hasMet = false): GrowthScene | undefined {
    if (!account) return;
    if (account !== whose) {
      [whose, wasHatchling] = [account, false];
      const stored = readStored<number>(key("levelCelebrated", account));
      const isKnown = Number.isSafeInteger(stored) && stored! >= 3;
      celebrate(isKnown ? stored! : Math.max(3, level));
      knewEgg = stored === 3 && !isSeen("hatch") && !isSeen("grow");
      // Who is grown up when she first sees him hatched long ago.
      if (!isKnown && level > (hasMet ? 1 : 2)) seen({ name: "hatch", level: 2 });
      if (!isKnown && hasMet && level > 2) seen({ name: "grow", level: 3 });
    }
    if (level < 2) return;
    if (level < 3 || (knewEgg && !isSeen("hatch"))) {
      wasHatchling = true;
      return isSeen("hatch") ? undefined : { name: "hatch", level: 2 };
    }
    if ((level === 3 || wasHatchling) && !isSeen("grow")) return { name: "grow", level: 3 };
    if (level > celebrated) return { name: "levelUp", level: celebrated + 1 };
  }
  /** Egg and shell have to be seen to their end; stars only have to begin. */
  function seen({ name, level }: GrowthScene) {
    if (name === "levelUp") return celebrate(level);
    const kept = key(keptAs[name], whose);
    seenHere.add(kept);
    writeStored(kept, "seen");
  }
  return { due, seen };
}
