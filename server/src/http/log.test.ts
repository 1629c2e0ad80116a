import { expect, test, vi } from "vitest";
import { Flood } from "../log.ts";
import { readSettings } from "../settings.ts";
import { buildHttp } from "./http.ts";

test("a failed call has one line: which, whose, how long and why, and nothing that the learner sent", async () => {
  const written = vi.spyOn(console, "error").mockImplementation(() => {});
  const http = await buildHttp(readSettings({}));
  http.post("/kq/broken", async (request) => {
    request.asker = "learner 12";
    throw Object.assign(new Error("insert into diary values ('我的秘密')"), {
      cause: Object.assign(new Error("could not extend file"), { code: "53100", detail: "Failing row: 我的秘密" }),
    });
  });
  const reply = await http.inject({ method: "POST", url: "/kq/broken", payload: { text: "我的秘密" } });
  await http.close();
  const lines = written.mock.calls.map(String);
  written.mockRestore();
  expect(lines).toHaveLength(1);
  expect(lines[0]).not.toContain("秘密");
  expect(JSON.parse(lines[0]!)).toMatchObject({
    level: "error",
    reqId: reply.headers["x-request-id"],
    call: "/kq/broken",
    learner: "12",
    ms: expect.any(Number),
    err: { code: "53100", message: "could not extend file" },
  });
});

test("when everything fails the log says how much it has left out, and stays small", () => {
  const flood = new Flood(2);
  const seconds = [0, 1, 2, 3, 59, 60, 61];
  expect(seconds.map((second) => flood.next(second * 1000))).toEqual([0, 0, undefined, undefined, undefined, 3, 0]);
});
