/*
 * Runs the answer queue against a faked server and browser store, and checks which requests go out
 * after a lost network, a refusal or a change of learner. `start` loads all modules afresh, so a
 * second call with the first one's store acts as a restart.
 */
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { ok, testBrowser } from "./testBrowser";

const commit = "/kq/wordreview/commit";

/** The app as it starts; what lies in the browser's store stays from one start to the next. */
async function start(answer: Parameters<typeof testBrowser>[0], stored = new Map<string, string>()) {
  // The queue and the session keep their state in module variables, which would otherwise outlive
  // the restart.
  vi.resetModules();
  const browser = testBrowser(answer);
  // Must come before the session is imported, for it reads the stored token as it loads.
  for (const [key, value] of stored) localStorage.setItem(key, value);
  setActivePinia(createPinia());
  const session = await import("./session");
  if (!session.hasToken()) session.saveToken({ accessToken: "a", refreshToken: "r" }, "ann");
  return { ...browser, session, ...(await import("./scoreSubmitQueue")) };
}

// The queue's retry timer never fires by itself here, so each further attempt is one that a test
// asks for. Dates and promises stay real.
beforeEach(() => vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));

test("an answer given without a network arrives after a restart, once and unchanged", async () => {
  const offline = await start(() => Promise.reject(new TypeError("offline")));
  offline.commitWordReview({ wordId: 7, star: 3 });
  // The commit has already begun to send. This joins the same run, so there is one request and not
  // two.
  await offline.sendAnswers();
  const first = offline.sent[0]!.body;

  const online = await start(() => ok({ analyticsWordAccepted: true }), offline.stored);
  online.startScoreSubmitQueue();
  await online.sendAnswers();
  // Compares the whole body, so the request id and the time of the answer must be those of the
  // first attempt.
  expect(online.sent.map(({ body }) => body)).toEqual([first]);
  await online.sendAnswers();
  expect(online.sent).toHaveLength(1);
});

test("answering the same word twice makes two answers", async () => {
  const app = await start(() => ok());
  app.commitWordReview({ wordId: 7, star: 1 });
  app.commitWordReview({ wordId: 7, star: 3 });
  await app.sendAnswers();
  expect(app.sent.map(({ body }) => body.star)).toEqual([1, 3]);
  expect(new Set(app.sent.map(({ body }) => body.analyticsRequestId)).size).toBe(2);
});

test("a refused answer goes, one that the server stumbles over stays, and the others arrive", async () => {
  // Word 1 gets 4000, which is final and takes it off the queue. Word 2 gets 5000, which postpones
  // it while the run goes on to word 3.
  const app = await start((path, { wordId }) =>
    path !== commit || wordId === 3 ? ok() : { status: wordId === 1 ? 4000 : 5000, message: "不行" },
  );
  for (const wordId of [1, 2, 3]) app.commitWordReview({ wordId, star: 3 });
  await app.sendAnswers();
  expect(app.sent.map(({ body }) => body.wordId)).toEqual([1, 2, 3]);
  await app.sendAnswers();
  expect(app.sent.map(({ body }) => body.wordId)).toEqual([1, 2, 3, 2]);
});

test("one learner's answers never go out as another's", async () => {
  const app = await start(() => Promise.reject(new TypeError("offline")));
  app.commitWordReview({ wordId: 7, star: 3 });
  await app.sendAnswers();
  app.session.saveToken({ accessToken: "b", refreshToken: "r" }, "ben");
  // The queue looks only under the keys of whoever is signed in, so ann's answer stays where it is
  // and ben has nothing to send.
  await app.sendAnswers();
  expect(app.sent).toHaveLength(1);
});
