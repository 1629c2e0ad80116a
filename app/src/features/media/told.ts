/** How far she is with something, for the foot of its card. */
export const learned = (percent: number) => ({ percent, label: percent > 0 ? `已学 ${percent}%` : "未开始" });
