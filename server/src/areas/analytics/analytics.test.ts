import { expect, test as plain } from "vitest";
import { test, type House } from "../../testHouse.ts";
import { refusalOf } from "./rules.ts";

const app = "app";
const nine = new Date("2026-03-02T09:00:00+08:00").getTime();
const minute = 60_000;

let made = 0;
function usage(
  userNo: string | undefined,
  featureCode: string,
  fromMinute: number,
  toMinute: number,
  evidence = "module_foreground",
) {
  const [segmentStart, segmentEnd] = [nine + fromMinute * minute, nine + toMinute * minute];
  const about = {
    eventId: `e${++made}`,
    schemaVersion: 1,
    eventName: "module_usage",
    featureCode,
    eventTime: segmentEnd,
    appId: app,
    build: "194",
    platform: "web",
  };
  return {
    ...about,
    ...(userNo && { userNo }),
    taskId: "usage-1",
    contentId: "page",
    segmentStart,
    segmentEnd,
    sequence: made,
    evidence,
  };
}

async function post(house: House, path: string, body: object, headers: Record<string, string>) {
  const reply = await house.http.inject({
    method: "POST",
    url: `/kq/analytics/${path}`,
    payload: body,
    headers: { appid: app, ...headers },
  });
  return reply.json() as {
    status: number;
    datas: { results: { status: string }[]; anonymousId: string; token: string; list: object[] };
  };
}
const statuses = async (reply: ReturnType<typeof post>) => (await reply).datas.results.map((result) => result.status);

const sound = usage("1", "REVIEW", 0, 1);
plain.each([
  ["a sound event", {}, undefined],
  ["an unknown field", { odd: 1 }, "UNKNOWN_FIELD"],
  ["another app's", { appId: "other" }, "APP_MISMATCH"],
  ["a feature that nobody knows", { featureCode: "COOKING" }, "UNKNOWN_FEATURE"],
  ["an event that nobody knows", { eventName: "sneeze" }, "UNKNOWN_EVENT"],
  ["an older form", { schemaVersion: 0 }, "SCHEMA_VERSION"],
  ["a segment that ends before it starts", { segmentStart: sound.segmentEnd + 1 }, "SEGMENT_RANGE"],
  ["no segment", { segmentEnd: undefined }, "SEGMENT_REQUIRED"],
  ["no task", { taskId: undefined }, "TASK_REQUIRED"],
  ["from next week", { eventTime: nine + 7 * 24 * 60 * minute }, "EVENT_TIME"],
  ["a negative count", { sequence: -1 }, "NEGATIVE_NUMBER"],
  ["half a count", { sequence: 1.5 }, "INVALID_NUMBER"],
  ["a text that no database takes", { contentId: "a\0b" }, "INVALID_FIELD"],
  ["a whole book", { context: "x".repeat(5000) }, "EVENT_SIZE"],
])("%s", (_, change, refusal) =>
  expect(refusalOf(JSON.parse(JSON.stringify({ ...sound, ...change })), app, new Date(nine))).toBe(refusal),
);

test("each event is stored once and answered for itself", async ({ house }) => {
  const ann = await house.learner("1");
  const [good, bad, other] = [
    usage("1", "REVIEW", 0, 1),
    { ...usage("1", "REVIEW", 1, 2), featureCode: "COOKING" },
    usage("2", "REVIEW", 2, 3),
  ];
  const send = (events: object[]) => statuses(post(house, "batch", { events }, { kqkey: ann.token }));
  expect(await send([bad, good, other])).toEqual(["UNKNOWN_FEATURE", "ACCEPTED", "OTHER_OWNER"]);
  expect(await send([good])).toEqual(["ACCEPTED"]);
  expect(await send([{ ...good, featureCode: "WORD_STUDY" }])).toEqual(["EVENT_CONFLICT"]);
  expect(await ann.ask("/kq/analytics/usage", { day: "2026-03-02" })).toEqual({
    list: [{ featureCode: "REVIEW", frontMillis: minute, usedMillis: 0 }],
  });
});

test("a visitor's minutes follow her into her account, and into nobody else's", async ({ house }) => {
  const [ann, bob] = [await house.learner("1"), await house.learner("2")];
  const { token } = (await post(house, "anonymous/session", {}, {})).datas;
  const mine = { "x-analytics-token": token };
  expect(
    await statuses(post(house, "anonymous/batch", { events: [usage(undefined, "ONBOARDING", 0, 2)] }, mine)),
  ).toEqual(["ACCEPTED"]);
  const link = async (learner: typeof ann, userNo: string) =>
    (await post(house, "identity/link", { userNo }, { ...mine, kqkey: learner.token })).status;
  expect(await link(bob, "1")).toBe(4000); // the phone changed hands in between
  expect(await link(ann, "1")).toBe(1001);
  expect(await link(ann, "1")).toBe(1001);
  expect(await link(bob, "2")).toBe(4000);
  expect((await post(house, "anonymous/batch", { events: [] }, mine)).status).toBe(4000);
  const day = { day: "2026-03-02" };
  expect((await ann.ask("/kq/analytics/usage", day)).list).toEqual([
    { featureCode: "ONBOARDING", frontMillis: 2 * minute, usedMillis: 0 },
  ]);
  expect((await bob.ask("/kq/analytics/usage", day)).list).toEqual([]);
});

test("a day's minutes: two screens at once count once, midnight cuts", async ({ house }) => {
  const ann = await house.learner("1");
  house.now = new Date(nine + 24 * 60 * minute);
  const toMidnight = 15 * 60;
  const events = [
    usage("1", "REVIEW", 0, 10),
    usage("1", "REVIEW", 5, 12),
    usage("1", "REVIEW", 1, 4, "module_engaged"),
    usage("1", "WORD_STUDY", toMidnight - 2, toMidnight + 3),
  ];
  await post(house, "batch", { events }, { kqkey: ann.token });
  const on = async (day: string) => (await ann.ask("/kq/analytics/usage", { day })).list;
  expect(await on("2026-03-02")).toEqual([
    { featureCode: "REVIEW", frontMillis: 12 * minute, usedMillis: 3 * minute },
    { featureCode: "WORD_STUDY", frontMillis: 2 * minute, usedMillis: 0 },
  ]);
  expect(await on("2026-03-03")).toEqual([{ featureCode: "WORD_STUDY", frontMillis: 3 * minute, usedMillis: 0 }]);
});
