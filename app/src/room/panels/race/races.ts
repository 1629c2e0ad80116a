import type { FriendEntry, RaceGame, RacePlayer, RaceState } from "@velmo/protocol";

/*
 * What is said of a race, and what a race may be. The server judges all of it again.
 */

export const RACE_GAMES = { match: "单词消消乐", monster: "打怪兽" } as const;
export const RACE_GAME_HINTS = { match: "英文与中文配对", monster: "答对释义，击中怪兽" } as const;
export const RACE_MODES = { coins: "奖池赛", rank: "排位赛" } as const;
export const RACE_STATUS_LABELS = {
  lobby: "等人加入",
  running: "竞速中",
  finished: "已结算",
  cancelled: "已取消",
} as const;
export const RACE_STAGE_WORDS = 4;
export const RACE_MAX_WORDS = 200;
export const [RACE_MIN_STAKE, RACE_MAX_STAKE] = [5, 50];
export const RACE_STAKE_ERROR = `每人报名费须为 ${RACE_MIN_STAKE} 至 ${RACE_MAX_STAKE} 鸭币的整数`;

export const raceRulesText = (mode: RaceState["rewardMode"]) =>
  mode === "rank"
    ? "完赛比用时，报名金币在结算时退回。"
    : "报名金币全部进入奖池，首位通关者获得整个奖池。达到速度和正确率要求时，系统另发额外金币。";

export const isValidStake = (stake: number) =>
  Number.isSafeInteger(stake) && stake >= RACE_MIN_STAKE && stake <= RACE_MAX_STAKE;

export const isPendingInvitation = ({ status, joined, expiresAt, serverNow }: RaceState) =>
  status === "lobby" && !joined && (!expiresAt || expiresAt > serverNow);

/** She has words to do there: it goes on while she is elsewhere. */
export const isUnderWay = ({ status, joined, finished }: RaceState) => status === "running" && joined && !finished;

/** 65 s are "1分05秒". */
export function formatRaceDuration(ms: number) {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  return `${Math.floor(seconds / 60)}分${String(seconds % 60).padStart(2, "0")}秒`;
}
export const formatRaceClock = (moment: number) =>
  new Date(moment).toLocaleTimeString("zh-CN", { hour: "2-digit", minute: "2-digit", hour12: false });

export type Wish = { units: string[]; friendCodes: string[]; stake: number; wordLimit: number };
/** What is still wrong with the form; nothing when it can go. */
export function whyNotYet({ units, friendCodes, stake, wordLimit }: Wish) {
  if (!units.length || units.length > 12) return "请选择 1 到 12 个单元";
  if (!friendCodes.length || friendCodes.length > 7) return "请选择 1 到 7 位好友";
  if (!isValidStake(stake)) return RACE_STAKE_ERROR;
  if (!Number.isSafeInteger(wordLimit) || wordLimit < 2 || wordLimit > RACE_MAX_WORDS)
    return `比赛词数须为 2 到 ${RACE_MAX_WORDS} 的整数`;
  return undefined;
}

/** Two friends of one name are told apart by their codes. */
export function friendLabel({ name, code }: FriendEntry, all: FriendEntry[]) {
  const others = all.filter((one) => one.name === name && one.code !== code);
  if (!others.length) return name || code;
  const end = code.slice(-4);
  return `${name || "好友"} · ${others.some((one) => one.code.endsWith(end)) ? code : end}`;
}

/** In the lobby everybody who was asked; later who runs, the first on top. */
export function standingsOf({ status, players }: RaceState) {
  if (status === "lobby" || status === "cancelled") return players;
  return players
    .filter(({ joined }) => joined)
    .toSorted((one, other) => (one.rank || Infinity) - (other.rank || Infinity) || other.progress - one.progress);
}
export function nameIn(players: RacePlayer[], { name, seat, me, rank }: RacePlayer) {
  const isShared = players.filter((one) => one.name === name).length > 1;
  return `${rank ? `第${rank}名 · ` : ""}${name || "好友"}${isShared ? ` · ${seat}号` : ""}${me ? "（我）" : ""}`;
}
export function progressIn({ status, total }: RaceState, { joined, elapsedMs, progress, timedOut }: RacePlayer) {
  if (status === "lobby" || status === "cancelled") return joined ? "已报名" : "待加入";
  if (elapsedMs !== undefined) return formatRaceDuration(elapsedMs);
  return `${timedOut || status === "finished" ? "超时未完赛 · " : ""}${progress} / ${total}`;
}

/** The monster of her stage: how strong it was, what it has left, and its colour. */
export function monsterOf({ turn, total }: Pick<RaceState, "turn" | "total">, stage: number) {
  const words = Math.min(RACE_STAGE_WORDS, total - (stage - 1) * RACE_STAGE_WORDS);
  return { words, strength: words - (turn % RACE_STAGE_WORDS), hue: ((stage - 1) * 59) % 360 };
}
export const stageOf = ({ current, turn }: RaceState) => current?.stage ?? Math.floor(turn / RACE_STAGE_WORDS) + 1;

export const gameName = (game?: RaceGame) => (game && RACE_GAMES[game]) || "好友比赛";
