import lines from "virtual:pet-lines/medals";
import { findItem } from "../../state";

export type Medal = {
  name: string;
  reason: string;
  icon: string;
  kind: string;
  /** Stands on the plate of a cup that many levels share. */
  level?: string;
};
export type WonMedal = Medal & { id: string; at: number };

const icons: Record<string, string> = {
  "level:2": "hatch",
  "level:3": "duck",
  "win:match": "puzzle",
  "win:monster": "monster",
  race_bonus: "lightning",
  outfit: "bow",
  furniture: "chair",
  study: "book",
  purchase: "gift",
  blind_box: "blind-box",
  friend: "friends",
  plant: "sprout",
  "visit:room": "home",
  "visit:shop": "shop",
  "milestone:walk": "footprints",
  "milestone:friendVisit": "door",
  "milestone:chat": "chat",
  "milestone:sleep": "moon",
  "milestone:wake": "sunrise",
  "milestone:slide": "slide",
  "milestone:companion": "companion",
  "touch:shellRock": "shell-rock",
  "touch:shellKnock": "shell-knock",
  "touch:tilt": "tilt",
  "touch:waddle": "footprints",
  "touch:nuzzle": "nuzzle",
  "touch:blush": "blush",
  "touch:eyeRoll": "eye-roll",
  "touch:smile": "smile",
  "touch:ignore": "ignore",
  "play:tickle": "feather",
  "play:playGame": "game",
  "play:lookOutside": "window",
  "play:hop": "footprints",
};
/** What has no badge of its own lies on one, as itself. */
const onBadge: Record<string, string[]> = {
  feed: "cookie cola candy milk apple starBiscuit eggTart berryCake steamedBun dumplings".split(" "),
  play: "wave shake dance sweepFloor jumpRope".split(" "),
};
const drinks = ["cola", "milk"];
const badge = (name: string) => `icons/medals/${name}.webp`;

/** What a medal is called, and what for; nothing for one that this page doesn't know. */
export function resolveMedal(id: string): Medal | undefined {
  const [kind = "", what = ""] = id.split(":");
  const own = lines[id];
  const icon = icons[id];
  if (own && icon) return { name: own[0], reason: own[1], icon: badge(icon), kind };
  const general = lines[kind];
  if (!general) return undefined;
  const [name, reason, reasonToDrink = reason] = general;
  if (kind === "level" && /^\d+$/.test(what))
    return {
      name: name.replace("{n}", what),
      reason: reason.replace("{n}", what),
      icon: badge("trophy"),
      kind,
      level: what,
    };
  const item = findItem(what)?.name;
  if (!item || !(icon || onBadge[kind]?.includes(what))) return undefined;
  return {
    name: name.replace("{item}", item),
    reason: (drinks.includes(what) ? reasonToDrink : reason).replace("{item}", item),
    icon: icon ? badge(icon) : `icons/${what}.webp`,
    kind,
  };
}

const byName = new Intl.Collator("zh-CN");
/** The newest first. */
export const wonMedals = (told: Record<string, number>): WonMedal[] =>
  Object.entries(told)
    .flatMap(([id, at]) => {
      const medal = Number.isSafeInteger(at) ? resolveMedal(id) : undefined;
      return medal ? [{ ...medal, id, at }] : [];
    })
    .sort((one, other) => other.at - one.at || byName.compare(one.name, other.name));
