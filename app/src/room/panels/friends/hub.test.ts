import type { RaceState, RaceSummary } from "@velmo/protocol";
import { expect, test, vi } from "vitest";
import { herRoom, openTestRoom } from "../../testRoom";

vi.mock("../../actions", () => ({ interactionBusyReason: () => "" }));

const invitation = { id: "r", game: "match", status: "lobby", joined: false, stake: 5 } as RaceSummary;

/** Anna says yes to a race; `meanwhile` happens before the server has answered. */
async function accept(meanwhile: (room: Awaited<ReturnType<typeof openTestRoom>>) => unknown, reply = {}) {
  let answer: (state: object) => void = () => {};
  const room = await openTestRoom({
    room: () => herRoom(),
    "race-join": () => new Promise((resolve) => (answer = resolve)),
  });
  await room.refreshRoom();
  Object.assign(document, { hidden: false, addEventListener() {} });
  const { notices } = await import("./hub");
  const { joinedRace } = await import("./shown");
  const { route } = await import("../../route");
  notices.setRaces([invitation]);
  const accepting = notices.accept();
  await meanwhile(room);
  answer({ ...invitation, joined: true, ...reply } as RaceState);
  await accepting;
  return [route.value, joinedRace.value, notices.status.value];
}

test.each([
  ["leads to the race", () => {}, {}, ["race", "r", ""]],
  ["lets her stay in the shop", async () => (await import("../../route")).goTo("shop"), {}, ["shop", "", ""]],
  ["was too late", () => {}, { status: "cancelled" }, ["room", "", "邀请已失效"]],
])("an invitation that she accepts %s", async (_, meanwhile, reply, seen) =>
  expect(await accept(meanwhile, reply)).toEqual(seen),
);

test("whoever signs in meanwhile isn't taken to somebody else's race", async () => {
  const seen = await accept(async ({ answers, refreshRoom }) => {
    answers.room = () => herRoom({ account: "ben" });
    await refreshRoom();
  });
  expect(seen.slice(0, 2)).toEqual(["room", ""]);
});
