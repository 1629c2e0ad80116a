import notices from "virtual:pet-lines/notices";
import type { PetCare } from "@velmo/protocol";
import type { RoomRecord } from "../../state";

const CARE_LOW_LIMITS = { stamina: 30, mood: 35, hydration: 35, satiety: 35 };
export const isLow = (meter: keyof typeof CARE_LOW_LIMITS, value: number | undefined) =>
  value !== undefined && value <= CARE_LOW_LIMITS[meter];

/** What he would like, in one line; nothing while all is well. */
export function careNeeds(care?: PetCare) {
  if (!care) return "";
  const isTired = isLow("stamina", care.stamina);
  const isBored = isLow("mood", care.mood);
  if (isTired) return isBored ? notices.tiredAndBored : notices.tired;
  if (isBored) return notices.bored;
  if (isLow("hydration", care.hydration)) return notices.thirsty;
  return isLow("satiety", care.satiety) ? notices.hungry : "";
}

type Growing = {
  /** What stands in the bar's place while there is nothing to measure. */
  status?: string;
  value: number;
  most: number;
  spoken: string;
  /** The next step on his way. */
  task: string;
  /** A check-in is that step: it can be done now, or has been done today. */
  checkIn?: "ready" | "waiting";
};

const fullness = (part: number) =>
  part >= 1 ? "本级成长已满" : part >= 0.75 ? "快要长满了" : part > 0 ? "正在成长" : "刚开始成长";

/** How far he has grown, and what comes next. `hasFailed`: the room was asked for in vain. */
export function growing({ growth, guest, starter }: RoomRecord, hasFailed: boolean): Growing {
  if (!growth) {
    const status = guest ? "登录后记录" : hasFailed ? "暂未同步" : "同步中";
    return { status, value: 0, most: guest ? 12 : 1, spoken: status, task: guest ? "登录后开始孵化" : "" };
  }
  const { level, points, nextLevelAt, levelStart = 0, phase, checkedInToday, daysToTransform = 0 } = growth;
  const isEgg = level < 2;
  const value = isEgg ? points : Math.max(0, points - levelStart);
  const most = isEgg ? Math.max(1, nextLevelAt, points) : nextLevelAt - levelStart;
  const bar = { value, most: Math.max(1, most), spoken: fullness(most > 0 ? value / most : 1) };

  if (phase === "EGG_CHECK_IN" || phase === "CARE_CHECK_IN") {
    const isDone = phase === "CARE_CHECK_IN" && (checkedInToday ?? daysToTransform > 0);
    return isDone
      ? { ...bar, checkIn: "waiting", task: "今日已打卡，明天打卡升 3 级" }
      : { ...bar, checkIn: "ready", task: `完成今日学习打卡即可升 ${level + 1} 级` };
  }
  if (phase === "CARE_CHECKED_IN") return { ...bar, task: "已完成打卡，等待成长同步" };
  if (isEgg) return { ...bar, task: phase === "EGG_WAIT" ? "任务完成 · 明天破壳" : "逗逗 1 次 · 次日破壳" };
  if (phase === "CARE_WAIT") return { ...bar, task: "任务完成 · 明天长大" };
  if (phase !== "CARE_TASKS") return { ...bar, task: "" };
  const done = (all: number, left = all) => Math.max(0, all - left);
  return { ...bar, task: `干饭 ${done(3, starter?.food)}/3 · 逗逗 ${done(2, starter?.play)}/2` };
}
