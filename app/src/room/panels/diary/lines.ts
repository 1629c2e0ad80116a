import type { DiaryEvent } from "@velmo/protocol";
import lines from "virtual:pet-lines/diary";
import { findItem } from "../../state";

const drinks = ["milk", "cola"];
const foodSigns: Record<string, string> = {
  cookie: "🍪",
  milk: "🥛",
  cola: "🥤",
  candy: "🍬",
  eggTart: "🥧",
  berryCake: "🍰",
  steamedBun: "🥟",
  dumplings: "🥟",
  apple: "🍎",
  starBiscuit: "⭐",
};
const games: Record<string, string> = { match: "单词消消乐" };

type Told = Pick<DiaryEvent, "item" | "count">;
const listOf = (events: Told[], nameOf: (item: string) => string) =>
  events.map(({ item, count }) => nameOf(item) + (count > 1 ? `（${count} 次）` : "")).join("、");
const nameOr = (other: string) => (item: string) => findItem(item)?.name ?? other;

/** A day in his words: a sentence for each kind of thing, in the order in which they began. */
export function buildDiaryLines(events: DiaryEvent[], date: string): string[] {
  // Even days begin in one way, odd ones in another.
  const ofDay = ([even, odd]: [string, string]) => ((Number(date.slice(-2)) || 0) % 2 ? odd : even);
  const withItems = (line: string, items: string) => line.replace("{items}", items);

  const sentences: Record<DiaryEvent["kind"], (some: Told[]) => string | string[] | undefined> = {
    feed(some) {
      const isDrink = ({ item }: Told) => drinks.includes(item);
      const [eaten, drunk] = [some.filter((one) => !isDrink(one)), some.filter(isDrink)];
      const named = (sign: string, other: string) => (item: string) =>
        `${foodSigns[item] ?? sign} ${nameOr(other)(item)}`;
      const parts = [
        ...(eaten.length ? [`吃了${listOf(eaten, named("🍴", "小零食"))}`] : []),
        ...(drunk.length ? [`喝了${listOf(drunk, named("🥤", "饮料"))}`] : []),
      ];
      return `${ofDay(lines.food)}${parts.join("，还")}。`;
    },
    play: (some) => withItems(ofDay(lines.play), listOf(some, nameOr("互动游戏"))),
    touch: (some) =>
      withItems(
        lines.touch,
        listOf(some, (item) => lines.touches[item] ?? "一个小动作"),
      ),
    milestone: (some) => some.flatMap(({ item }) => lines.moments[item] ?? []),
    level(some) {
      const level = Math.max(0, ...some.map(({ item }) => Number(item)).filter(Number.isSafeInteger));
      if (level < 2) return undefined;
      return level === 2 ? lines.hatched : level === 3 ? lines.grown : lines.level.replace("{n}", String(level));
    },
    win: (some) =>
      withItems(
        lines.win,
        listOf(some, (game) => games[game] ?? "打怪兽"),
      ),
    outfit: () => lines.outfit,
    furniture: () => lines.furniture,
    purchase: (some) => withItems(lines.purchase, listOf(some, nameOr("小礼物"))),
    blind_box: () => lines.box,
  };
  const byKind = new Map<DiaryEvent["kind"], Told[]>();
  for (const { kind, ...told } of events) byKind.set(kind, [...(byKind.get(kind) ?? []), told]);
  return [...byKind].flatMap(([kind, some]) => sentences[kind]?.(some) ?? []);
}
