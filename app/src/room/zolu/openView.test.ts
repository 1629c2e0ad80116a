import { beforeEach, expect, test, vi } from "vitest";
import { isFlat } from "../page";
import type { RoomNews, RoomView } from "../view";
import { openView } from "./openView";

type Opened = { tell(news: RoomNews): void; view: Record<keyof RoomView, ReturnType<typeof vi.fn>> };
const opened: Opened[] = [];
let hasThreeDimensions = true;
vi.mock("../scene/index", () => ({
  buildRoom: async () => ({}),
  async createScene({ tell }: Opened) {
    if (!hasThreeDimensions) throw new Error("no WebGL");
    const answer = () => vi.fn(async () => "done");
    const view = { show: vi.fn(), leaveFree: vi.fn(), pull: vi.fn(), rest: vi.fn(), dispose: vi.fn() };
    opened.push({ tell, view: { ...view, perform: answer(), look: answer(), glance: vi.fn() } });
    return opened.at(-1)!.view;
  },
}));
vi.mock("../page", () => ({ isFlat: { value: false } }));
vi.mock("../../platform/bytes", () => ({ fetchBytes: async () => new ArrayBuffer(0) }));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("document", { hidden: false, addEventListener() {}, removeEventListener() {} });
  opened.length = 0;
  hasThreeDimensions = true;
});
const open = () =>
  openView({ host: undefined as never, isPlain: false, thing: () => undefined, pictureOf: () => undefined });

test("a picture that the phone takes away comes back, with him as he was", async () => {
  const view = open();
  await vi.advanceTimersByTimeAsync(10);
  view.show({ hat: "roseBeret" }, { level: 4 });
  await view.perform({ name: "sleep" });
  opened[0]!.tell({ news: "lost" });
  expect(isFlat.value).toBe(true);
  await vi.advanceTimersByTimeAsync(2000);
  const again = opened[1]!;
  again.tell({ news: "ready" });
  expect(isFlat.value).toBe(false);
  expect(again.view.show).toHaveBeenCalledWith({ hat: "roseBeret" }, { level: 4 });
  expect(again.view.perform).toHaveBeenCalledWith({ name: "sleep", atOnce: true });
});

test("a phone that takes it away each time is left in peace with the plain one", async () => {
  open();
  for (let n = 0; n < 5; n++) {
    await vi.advanceTimersByTimeAsync(3000);
    opened[n]?.tell({ news: "lost" });
  }
  expect([opened.length, isFlat.value]).toEqual([3, true]);
});

test("without three dimensions he is there all the same", async () => {
  hasThreeDimensions = false;
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  const view = open();
  view.show({}, { level: 3 });
  await vi.advanceTimersByTimeAsync(10);
  expect(isFlat.value).toBe(true);
  const ate = view.perform({ name: "feed", food: "apple" });
  await vi.advanceTimersByTimeAsync(5000);
  expect(await ate).toBe("done");
});
