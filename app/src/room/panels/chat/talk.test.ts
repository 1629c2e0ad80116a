import { beforeEach, expect, test, vi } from "vitest";
import { herRoom, openTestRoom } from "../../testRoom";

vi.mock("../../voice", () => ({
  ensureReplyAudio() {},
  stopReplyAudio() {},
  stopVoice() {},
  playReplyAudio: vi.fn(),
}));
vi.mock("../../actions", () => ({
  availableInteractionNames: () => ["打招呼"],
  performInteractionByName: vi.fn(),
}));
vi.mock("../../../platform/appearance", () => ({ wantsStillness: () => true }));

type Answers = NonNullable<Parameters<typeof openTestRoom>[0]>;
/** Anna's grown duck, who talks. */
async function open(answers: Answers) {
  const house = await openTestRoom({ room: () => herRoom(), activity: ({ eventId }) => ({ eventId }), ...answers });
  Object.assign(document, { hidden: false, addEventListener() {} });
  const { chatAvailable } = await import("../../page");
  const talk = await import("./talk");
  chatAvailable.value = true;
  await house.refreshRoom();
  const kept = () => [...house.stored].filter(([key]) => key.includes("turn.")).map(([, text]) => JSON.parse(text));
  const sent = (action: string) => house.asked.filter((one) => one.action === action).map(({ body }) => body);
  return { ...house, talk, kept, sent };
}
beforeEach(() => void vi.useRealTimers());

test("he is told the last three turns, and what can be done for nothing", async () => {
  const { talk, sent, kept } = await open({ chat: ({ text }) => ({ reply: `${String(text)}!` }) });
  for (const text of ["1", "2", "3", "4", " 5 "]) await talk.send(text);
  expect(sent("chat").at(-1)).toMatchObject({
    text: "5",
    actions: ["打招呼"],
    history: ["2", "3", "4"].flatMap((text) => [
      { role: "user", text },
      { role: "assistant", text: `${text}!` },
    ]),
  });
  expect(kept()).toHaveLength(5);
  expect(sent("activity").at(-1)).toMatchObject({ kind: "milestone", item: "chat" });
});

test("what is for her eyes alone is kept nowhere, and gone when she goes on", async () => {
  const { talk, sent, kept } = await open({
    chat: ({ text }) => (text === "help" ? { reply: "110", quiet: true, diaryRecorded: true } : { reply: "!" }),
  });
  await talk.send("help");
  expect(talk.turns.value.at(-1)).toMatchObject({ text: "help", answer: "110", quiet: true });
  expect([kept(), sent("activity")]).toEqual([[], []]);
  await talk.send("hello");
  expect(talk.turns.value.map(({ text }) => text)).toEqual(["hello"]);
});

test("what couldn't be sent stands in the field again, and nowhere else", async () => {
  const { talk, kept, HostError } = await open({
    chat() {
      throw new HostError("网络异常❌︎");
    },
  });
  await talk.send("hello");
  expect(talk.status.value?.text).toBe("网络异常❌︎");
  expect([talk.draft.value, talk.isFormOpen.value, talk.turns.value, kept()]).toEqual(["hello", true, [], []]);
});

test("an answer for another learner lands in nobody's log", async () => {
  let answer: (reply: object) => void = () => {};
  const { talk, answers, refreshRoom, kept } = await open({ chat: () => new Promise((resolve) => (answer = resolve)) });
  const sending = talk.send("hello");
  await vi.waitFor(() => expect(talk.turns.value).toHaveLength(1));
  answers.room = () => herRoom({ account: "ben" });
  await refreshRoom();
  answer({ reply: "hi" });
  await sending;
  expect(talk.turns.value).toEqual([]);
  expect(kept()).toMatchObject([{ text: "hello", answer: "hi" }]);
});

test("a tap opens the field, a long press records, and beside the button nothing is sent", async () => {
  let heard: (told: { text: string }) => void = () => {};
  const { talk, sent } = await open({
    listen: () => new Promise((resolve) => (heard = resolve)),
    chat: () => ({ reply: "!" }),
  });
  const { joinPlayers } = await import("../../../platform/players");
  let isMusicOn = true;
  joinPlayers({ pause() {}, giveWay: () => (isMusicOn = false), goOn: () => (isMusicOn = true) });
  vi.useFakeTimers();
  talk.beginPress(1);
  await vi.advanceTimersByTimeAsync(200);
  talk.endPress(false, 1);
  expect(talk.isFormOpen.value).toBe(true);

  talk.beginPress(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect([talk.isRecording.value, talk.isFormOpen.value, isMusicOn]).toEqual([true, false, false]);
  talk.endPress(true, 1);
  expect(talk.status.value?.text).toBe("已取消");
  expect(sent("release").at(-1)).toMatchObject({ cancel: true });
  heard({ text: "too late" });

  talk.beginPress("keyboard");
  await vi.advanceTimersByTimeAsync(1000);
  talk.endPress(false, "keyboard");
  heard({ text: "hello" });
  await vi.advanceTimersByTimeAsync(10);
  expect(sent("chat").map(({ text }) => text)).toEqual(["hello"]);
  await vi.advanceTimersByTimeAsync(500);
  expect(isMusicOn).toBe(true);
});

test("what was said last week rests until she talks with him again, not what was said a moment ago", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const { talk, answers, refreshRoom } = await open({ chat: () => ({ reply: "!" }) });
  const comeBack = async () => {
    for (const account of ["ben", "anna"]) {
      answers.room = () => herRoom({ account });
      await refreshRoom();
    }
  };
  await comeBack();
  await talk.send("hello");
  await comeBack();
  expect([talk.turns.value.length, talk.isFolded.value]).toEqual([1, false]);
  vi.setSystemTime(Date.now() + 7 * 24 * 3600_000);
  await comeBack();
  expect([talk.turns.value.length, talk.isFolded.value]).toEqual([1, true]);
  talk.toggleForm();
  expect(talk.isFolded.value).toBe(false);
});
