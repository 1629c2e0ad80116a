import type { MessageFromRoom, PetAction, RoomState } from "@velmo/protocol";
import { vi } from "vitest";
import { testBrowser } from "../core/testBrowser";

type Answers = Partial<Record<PetAction, (body: Record<string, unknown>) => unknown>>;

/** A learner's room as the server tells it. */
export const herRoom = (more: Partial<RoomState> = {}): RoomState => ({
  account: "anna",
  coins: 100,
  owned: [],
  prices: {},
  roomName: "Zolu的小屋",
  growth: { level: 3, points: 20, nextLevelAt: 40, levelStart: 0, phase: "GROWN", ageDays: 3 },
  care: { stamina: 80, mood: 80, hydration: 70, satiety: 70, revision: 1 },
  starter: { food: 0, play: 0 },
  inventory: {},
  products: [],
  todayStudyCoins: 0,
  ...more,
});

/**
 * The room's page without a page: a tab that answers as the test says, and what it was asked. An answer may throw, and
 * one that never comes is a promise that nobody keeps.
 */
export async function openTestRoom(answers: Answers = {}) {
  const { stored } = testBrowser(() => undefined);
  Object.assign(document, { documentElement: { dataset: {} } }); // no film is playing
  const kept = new Map<string, string>();
  vi.stubGlobal("sessionStorage", {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
    removeItem: (key: string) => kept.delete(key),
  });
  vi.resetModules();
  const { standInForTab, zoluReceive, HostError } = await import("./host");
  const state = await import("./state");
  const { roomEvents } = await import("./events");
  const asked: { action: PetAction; body: Record<string, unknown> }[] = [];
  async function answer({ id, action, body }: Extract<MessageFromRoom, { type: "zolu-request" }>) {
    asked.push({ action, body: body as Record<string, unknown> });
    try {
      const value = await answers[action]?.(body as Record<string, unknown>);
      zoluReceive({ type: "zolu-response", id, value: value as never });
    } catch (error) {
      const { message, isRefusal } = error as InstanceType<typeof HostError>;
      zoluReceive({ type: "zolu-response", id, error: message, isRefusal });
    }
  }
  standInForTab((message) => {
    if (message.type === "zolu-request") void answer(message);
    return true;
  });
  await state.catalogueReady;
  return { ...state, state, roomEvents, asked, answers, stored, HostError };
}
