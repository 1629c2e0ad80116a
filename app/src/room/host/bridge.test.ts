import type { MessageFromRoom } from "@velmo/protocol";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createBridge } from "./bridge";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const bridge = () => {
  const sent: MessageFromRoom[] = [];
  const made = createBridge((message) => sent.push(message) > 0);
  const id = (place: number) => (sent[place] as { id: string }).id;
  return { ...made, id };
};

test("each request gets its own answer, whichever comes first, and only one", async () => {
  const { requestHost, zoluReceive, id } = bridge();
  const [yard, medals] = [requestHost("yard"), requestHost("medals")];
  zoluReceive({ type: "zolu-response", id: id(1), value: { "level:2": 5 } });
  zoluReceive({ type: "zolu-response", id: id(0), value: [1] });
  zoluReceive({ type: "zolu-response", id: id(0), value: [2] });
  expect(await yard).toEqual([1]);
  expect(await medals).toEqual({ "level:2": 5 });
});

test("what goes wrong is said in the server's words, and whether asking again may help", async () => {
  const { requestHost, zoluReceive, id } = bridge();
  const asked = requestHost("yard");
  zoluReceive({ type: "zolu-response", id: id(0), error: "金币不足", isRefusal: true });
  await expect(asked).rejects.toMatchObject({ message: "金币不足", isRefusal: true });
});

test.each([
  ["yard", 85_000],
  ["catalog", 18_000],
  ["listen", 105_000],
] as const)("%s is waited for as long as the tab may need", async (action, ms) => {
  const { requestHost } = bridge();
  const settled = vi.fn();
  requestHost(action).catch(settled);
  await vi.advanceTimersByTimeAsync(ms - 1);
  expect(settled).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(settled.mock.calls[0]![0]).toMatchObject({ message: "小屋服务连接超时，请重试", isRefusal: false });
});

describe("opened by itself, without the app", () => {
  const { requestHost } = createBridge(() => false);
  test("it is a visitor's room", async () => expect(await requestHost("room")).toEqual({ guest: true }));
  test("nothing else can be had", () =>
    expect(requestHost("catalog")).rejects.toThrow("请从Velmo单词的Zolu丫页面进入"));
});
