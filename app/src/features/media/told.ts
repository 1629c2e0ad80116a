/** 01:16 for 76 seconds. */
export function playingTime(seconds = 0) {
  const whole = Math.max(0, Math.floor(seconds));
  return [Math.floor(whole / 60), whole % 60].map((part) => String(part).padStart(2, "0")).join(":");
}

/** How far she is with something, for the foot of its card. */
export const learned = (percent: number) => ({ percent, label: percent > 0 ? `已学 ${percent}%` : "未开始" });
