import { calls, type Call, type Path } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import { Value } from "typebox/value";
import { expect, vi, type MockInstance } from "vitest";
import { books, bookWords, units } from "../areas/books/tables.ts";
import { cardSessions } from "../areas/cards/tables.ts";
import { earn } from "../areas/coins/coins.ts";
import { befriend } from "../areas/friends/friendships.ts";
import { petFriends } from "../areas/friends/tables.ts";
import { pets } from "../areas/pet/tables.ts";
import { racePlayers, races, raceWords } from "../areas/races/tables.ts";
import { bookOf } from "../areas/study/testBook.ts";
import { sentenceLists, sentences } from "../areas/sentences/tables.ts";
import { recordings } from "../areas/speech/tables.ts";
import { emptyRow } from "../areas/words/stored.ts";
import { words } from "../areas/words/tables.ts";
import type { Database } from "../database/migrate.ts";
import { test, type House } from "../testHouse.ts";

// These tests take the calls from `protocol`, so a new one is covered as soon as it is answered. One that does many
// things by its body comes once for each of them.
const everyCall = (house: House) =>
  (Object.entries(calls) as [Path, Call][])
    .filter(([url]) => house.http.hasRoute({ method: "POST", url }))
    .flatMap(([path, { who, touches, body }]) =>
      ((body as Schema).anyOf ?? [body as Schema]).map((form) => ({ path, who, touches, body, form })),
    );

/** What the log tells of the server itself: apps may report their own mistakes. */
const failuresIn = (log: MockInstance) =>
  log.mock.calls.map(String).filter((line) => !line.includes("a mistake in the app"));

type Schema = {
  type?: string;
  const?: unknown;
  enum?: unknown[];
  anyOf?: Schema[];
  properties?: Record<string, Schema>;
  required?: string[];
  items?: Schema;
  minItems?: number;
  minimum?: number;
  minLength?: number;
  maxLength?: number;
  maxItems?: number;
};
const texts = [
  "1",
  "a",
  "1234",
  "13800138000",
  "2026-03-02",
  "20260302",
  "2026-03",
  "/a",
  "zjbob",
  "00000000-0000-4000-8000-000000000000",
  "ABCDEFGHJKLM",
  "quick",
  "pet-1",
  "ABCDEF",
  "",
];

/** A body that passes the schema; `wish` is taken wherever it fits, by the name of its field. */
function sample(schema: Schema, wish: Record<string, unknown> = {}, name = ""): unknown {
  const fits = (value: unknown) => Value.Check(schema as never, value);
  if (name in wish && fits(wish[name])) return wish[name];
  if (schema.const !== undefined) return schema.const;
  if (schema.enum) return schema.enum[0];
  if (schema.anyOf) return sample(schema.anyOf[0]!, wish, name);
  if (schema.type === "object")
    return Object.fromEntries(
      Object.entries(schema.properties ?? {}).map(([key, value]) => [key, sample(value, wish, key)]),
    );
  if (schema.type === "array")
    return Array.from({ length: Math.max(1, schema.minItems ?? 0) }, () => sample(schema.items ?? {}, wish, name));
  if (schema.type === "string")
    return (
      [...texts, "a".repeat(schema.minLength ?? 1)].find(fits) ??
      expect.fail(`no sample for ${name}: ${JSON.stringify(schema)}`)
    );
  if (schema.type === "boolean") return true;
  if (schema.type === "null") return null;
  return schema.minimum ?? 1;
}

/** The body with one thing wrong in it, for each thing that can be. */
function* spoiled(schema: Schema, name = "body"): Generator<[what: string, body: unknown]> {
  yield [
    `${name} of another type`,
    schema.type === "object" || schema.anyOf?.some((one) => one.type === "object") ? [1] : { odd: true },
  ];
  const kinds = schema.anyOf ?? [schema];
  if (kinds.some((kind) => kind.type === "string")) yield [`${name} far too long`, "长".repeat(300_000)];
  for (const [key, value] of Object.entries(schema.properties ?? {})) {
    const rest = sample(schema) as object;
    for (const [what, odd] of spoiled(value, key)) yield [what, { ...rest, [key]: odd }];
    if (schema.required?.includes(key)) yield [`${key} missing`, { ...rest, [key]: undefined }];
  }
  if (schema.items) for (const [what, odd] of spoiled(schema.items, `${name}[]`)) yield [what, [odd]];
}

/** Those rows of a table that are somebody's own, or that stand in what is hers. */
function belongingTo(whose: { account: number; book: string }, name: string, columns: string[]) {
  const owner = name === "accounts" ? "id" : columns.find((column) => /^(account|owner|leader|host)_id$/.test(column));
  if (owner) return sql`where ${sql.identifier(owner)} = ${whose.account}`;
  if (columns.includes("book_id")) return sql`where book_id = ${whose.book}`;
  if (columns.includes("list_id"))
    return sql`where list_id in (select id from sentence_lists where account_id = ${whose.account})`;
  if (columns.includes("group_id"))
    return sql`where group_id in (select id from study_groups where leader_id = ${whose.account})`;
  return undefined;
}

/** What all tables hold, or only what belongs to somebody: one sum for each. */
async function tableSums(db: Database, only?: { account: number; book: string }) {
  const { rows } = await db.execute<{ name: string; columns: string[] }>(sql`
    select table_name as name, array_agg(column_name::text) as columns from information_schema.columns where table_schema = 'public' group by table_name order by 1`);
  const sums: Record<string, string> = {};
  for (const { name, columns } of rows) {
    const where = only ? belongingTo(only, name, columns) : sql``;
    if (!where) continue;
    const sum = await db.execute<{ sum: string }>(
      sql`select md5(coalesce(string_agg(t::text, '|' order by t::text), '')) as sum from ${sql.identifier(name)} t ${where}`,
    );
    sums[name] = sum.rows[0]!.sum;
  }
  return sums;
}

/** Bob has a book of his own with a word in it, a group to which nobody else belongs, and something of each other kind. */
async function withBob(house: House) {
  const bob = await house.learner("200200200");
  const [word] = await house.db
    .insert(words)
    .values({ word: "bob", taught: false, brief: "[]", row: emptyRow })
    .returning();
  await house.db.insert(books).values({ id: "zjbob", name: "Bob's", ownerId: bob.id });
  const [unit] = await house.db.insert(units).values({ bookId: "zjbob", name: "1", position: 1 }).returning();
  const [entry] = await house.db
    .insert(bookWords)
    .values({ bookId: "zjbob", unitId: unit!.id, wordId: word!.id, position: 1 })
    .returning();
  const wish = { name: "Bob's", title: "Bob's", tag: "", type: 2, delFlag: 0, bookIds: "zjbob" } as const;
  const group = await bob.ask("/kq/seed/study/group/add", wish);
  await bob.ask("/kq/seed/study/group/posts/publish", {
    groupId: group,
    kind: "announcement",
    requestId: "1",
    content: "Bob's",
    allMembers: true,
    recipients: [],
  });
  const accountId = bob.id;
  const at = house.now;
  const [list] = await house.db.insert(sentenceLists).values({ accountId }).returning();
  const saved = { listId: list!.id, position: 1, enContent: "I am Bob.", tokens: [] };
  const [sentence] = await house.db.insert(sentences).values(saved).returning();
  const run = { accountId, cardBookId: 1, mode: "quick", wordIds: [word!.id], at };
  const [session] = await house.db.insert(cardSessions).values(run).returning();
  const reading = { accountId, refText: "bob", sound: Buffer.from("bob"), madeAt: at };
  const [recording] = await house.db.insert(recordings).values(reading).returning();
  await bob.ask("/kq/seed/zolu/room", {}); // his duck
  return {
    bob,
    group,
    ids: { unit: unit!.id, entry: entry!.id, word: word!.id },
    others: { list: list!.id, sentence: sentence!.id, session: session!.id, recording: recording!.id },
  };
}

test("junk gets an envelope with a short Chinese message, and changes nothing", async ({ house }) => {
  await withBob(house);
  const ann = await house.learner();
  const before = await tableSums(house.db);
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const wrong: string[] = [];
  for (const { path, who, body, form } of everyCall(house)) {
    const ask = async (what: string, payload: unknown, token: string, expected: number[]) => {
      const reply = await house.http.inject({
        method: "POST",
        url: path,
        headers: { "content-type": "application/json", ...(token && { kqkey: token }) },
        payload: typeof payload === "string" ? payload : JSON.stringify(payload),
      });
      const { status, datas, message } = (await Promise.resolve(reply.body)
        .then(JSON.parse)
        .catch(() => ({}))) as Record<string, unknown>;
      const fine =
        expected.includes(Number(status)) && datas === null && /^[\u4e00-\u9fff，、！。]{4,30}$/.test(String(message));
      if (!fine) wrong.push(`${path}, ${what}: ${reply.statusCode} ${reply.body.slice(0, 200)}`);
    };
    await ask("no body", "", ann.token, [4000]);
    await ask("broken JSON", '{"a":', ann.token, [4000]);
    for (const [what, junk] of spoiled(form))
      if (!Value.Check(body, JSON.parse(JSON.stringify(junk)))) await ask(what, junk, ann.token, [4000]);
    if (who !== "visitor") await ask("an unknown token", sample(form), "x", [9104]);
    if (who !== "visitor" && who !== "anybody") await ask("no token", sample(form), "", [9666]);
  }
  expect(wrong).toEqual([]);
  expect(failuresIn(log)).toEqual([]);
  log.mockRestore();
  expect(await tableSums(house.db)).toEqual(before);
});

test("whatever a learner asks for, another's things stay as they are", async ({ house }) => {
  const { bob, group, ids, others } = await withBob(house);
  const ann = await house.learner("100100100");
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "log").mockImplementation(() => {});
  const hers = { account: bob.id, book: "zjbob" };
  const before = await tableSums(house.db, hers);
  const entry = {
    bookWordId: ids.entry,
    bookWordIds: String(ids.entry),
    wordId: ids.word,
    wordIds: String(ids.word),
    contentIds: [ids.entry],
    contentId: ids.entry,
  };
  const unit = { unitId: ids.unit, tagId: ids.unit, targetUnitId: ids.unit, unitIds: [ids.unit], unitName: "1" };
  const bobs = {
    userNo: bob.userNo,
    shareUserNo: bob.userNo,
    bookId: "zjbob",
    groupId: group,
    sessionId: others.session,
    cardSessionId: others.session,
    enContent: "I am Bob.",
    enContents: ["I am Bob."],
    account: ann.userNo,
    ...entry,
    ...unit,
  };
  for (const { path, who, touches, form } of everyCall(house)) {
    if (path === "/kq/common/oauth/unbind") continue; // would end Ann's own session
    if (touches === "anybody") continue;
    // The same name means another thing in each call.
    const meant = form.properties?.id ? [group, others.list, others.sentence, others.recording] : [group];
    for (const id of meant) {
      const reply = await house.send(path, sample(form, { ...bobs, id }), ann.token);
      expect([1001, 4000, 9105], `${path}: ${JSON.stringify(reply)}`).toContain(reply.status);
      if (!["visitor", "anybody", "learner"].includes(who))
        expect(reply, path).toMatchObject({ status: 4000, datas: null });
      expect(JSON.stringify(reply), path).not.toContain("I am Bob");
    }
    expect(await tableSums(house.db, hers), path).toEqual(before);
  }
  expect(failuresIn(log)).toEqual([]);
  vi.restoreAllMocks();
});

type Learner = Awaited<ReturnType<House["learner"]>>;
type People = { ann: Learner; bob: Learner; house: House };

/**
 * Calls that may change another's things (`touches`): what makes it so, and the body that does it. Each needs a line
 * here. Whoever may only touch a friend's is first tried as a stranger, with the same body.
 */
const touching: Partial<
  Record<Path, (people: People) => Promise<{ body: object; befriend?: () => Promise<unknown> }>>
> = {
  "/kq/seed/zolu/leaderboard-like": async (people) => {
    await strangers(people);
    return { body: { id: String(people.bob.id), kind: "pet", liked: true } };
  },
  "/kq/seed/zolu/friend-request": async (people) => ({ body: { code: (await strangers(people)).code } }),
  "/kq/seed/zolu/friend-answer": async (people) => {
    const { code } = await strangers(people);
    const own = (await people.ann.ask("/kq/seed/zolu/friends", {})).code;
    return {
      body: { code, accept: true },
      befriend: () => people.bob.ask("/kq/seed/zolu/friend-request", { code: own }),
    };
  },
  "/kq/seed/zolu/social-room": async (people) => {
    const { code, befriend } = await strangers(people);
    return { body: { code }, befriend };
  },
  "/kq/seed/zolu/social-use": async (people) => {
    const { code, befriend } = await strangers(people);
    const { ann, house } = people;
    await earn(house.db, ann.id, 10, { reason: "friend", requestId: "test", at: house.now });
    return { body: { code, item: "cookie", expectedPrice: 2, account: ann.userNo, requestId: "1" }, befriend };
  },
  "/kq/seed/zolu/race-create": async (people) => {
    const { code, befriend } = await strangers(people);
    const { ann, house } = people;
    await earn(house.db, ann.id, 10, { reason: "friend", requestId: "race", at: house.now });
    await bookOf(house.db, "race", ["apple", "river"]);
    const wish = { game: "match", rewardMode: "coins", stake: 5, bookId: "race", units: ["Unit 1"], wordLimit: 2 };
    return { body: { ...wish, account: ann.userNo, friendCodes: [code], requestId: "1" }, befriend };
  },
  // Bob has joined her race, and gets his stake back.
  "/kq/seed/zolu/race-cancel": async (people) => {
    const { raceId, invite } = await raceOfBob(people, "lobby");
    const hostId = people.ann.id;
    const befriend = async () => {
      await invite();
      await people.house.db.update(races).set({ hostId });
    };
    return { body: { raceId, account: people.ann.userNo }, befriend };
  },
  // With its only word she wins a race that is his.
  "/kq/seed/zolu/race-answer": async (people) => {
    const { raceId, invite } = await raceOfBob(people, "running");
    return { body: { raceId, account: people.ann.userNo, turn: 0, choiceId: "right" }, befriend: invite };
  },
};

/** Nobody but Bob is in it, until somebody invites Ann. */
async function raceOfBob({ ann, bob, house: { db, now } }: People, status: "lobby" | "running") {
  await db.delete(races);
  const expiresAt = new Date(now.getTime() + 60_000);
  const made = {
    hostId: bob.id,
    game: "monster" as const,
    stake: 5,
    units: ["1"],
    words: 1,
    madeAt: now,
    startAt: now,
  };
  const [race] = await db
    .insert(races)
    .values({ ...made, status, expiresAt, pot: 10 })
    .returning();
  const raceId = race!.id;
  const word = { position: 0, word: "apple", meaning: "苹果", wordId: "apple", choiceId: "right", others: [] };
  await db.insert(raceWords).values({ raceId, ...word });
  const join = (accountId: number, seat: number) =>
    db.insert(racePlayers).values({ raceId, accountId, seat, joinedAt: now });
  await join(bob.id, 1);
  return { raceId, invite: () => join(ann.id, 2) };
}

/** Both have a grown duck, and neither knows the other: Bob's code, and how they become friends. */
async function strangers({ ann, bob, house: { db, now } }: People) {
  await db.delete(petFriends);
  for (const { ask } of [ann, bob]) await ask("/kq/seed/zolu/room", {});
  await db.update(pets).set({ level: 3 });
  const { code } = await bob.ask("/kq/seed/zolu/friends", {});
  return { code, befriend: () => db.transaction((turn) => befriend(turn, [ann.id, bob.id], now)) };
}

test("another's things change only by those calls that say so, and a friend's only by a friend", async ({ house }) => {
  const { bob } = await withBob(house);
  const ann = await house.learner("100100100");
  const sums = () => tableSums(house.db, { account: bob.id, book: "zjbob" });
  for (const { path, touches } of everyCall(house)) {
    if (!touches) continue;
    const prepare = touching[path] ?? expect.fail(`${path} needs a line in \`touching\``);
    const { body, befriend } = await prepare({ ann, bob, house });
    if (touches === "friend") {
      const before = await sums();
      expect((await house.send(path, body, ann.token)).status, path).toBe(4000);
      expect(await sums(), path).toEqual(before);
    }
    await befriend?.();
    const before = await sums();
    expect(await house.send(path, body, ann.token), path).toMatchObject({ status: 1001 });
    expect(await sums(), path).not.toEqual(before);
  }
});

test("two phones of one learner that tap everything at the same moment meet no error", async ({ house }) => {
  const { bob: ann, ids } = await withBob(house);
  const more = await house.db
    .insert(words)
    .values(
      ["ant", "bee", "cat"].map((word) => ({ word: `${word} ${ann.id}`, taught: false, brief: "[]", row: emptyRow })),
    )
    .returning();
  const wordIds = [ids.word, ...more.map((word) => word.id)];
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "log").mockImplementation(() => {});
  let seed = 7;
  const any = <T>(list: T[]) => list[(seed = (seed * 48_271) % 2_147_483_647) % list.length]!;
  const some = () =>
    wordIds
      .toSorted(() => any([-1, 1]))
      .slice(0, any([1, 2, 4]))
      .join("|");

  // Engines are slow, and without her account she could do nothing more.
  const left = /unbind|sendcode|importimageword|export|eval|sign-?out/;
  const forms = everyCall(house).filter(({ path }) => !left.test(path));
  // What touches the same rows in several ways comes more often.
  const often = forms.filter(({ path }) =>
    /commit|settings|addword|collect|familiar|labels|remove|addbook|delete$/.test(path),
  );
  const failed: string[] = [];
  for (let moment = 0; moment < 60; moment++) {
    const taps = Array.from({ length: 20 }, async () => {
      const { path, form } = any([forms, often, often].map(any));
      const wish = {
        wordId: any(wordIds),
        wordIds: some(),
        bookId: any(["0", "zjbob", "zjbob", "1"]),
        labelName: any(["", "a", "b"]),
        studyModel: any([0, 1]),
        star: any([1, 3, 5]),
        collect: any([1, 2]),
        type: any([0, 1, 2, 3]),
        ...ids,
      };
      const reply = await house.send(
        path,
        sample(form, { ...wish, unitId: ids.unit, tagId: ids.unit, analyticsRequestId: String(seed) }),
        ann.token,
      );
      if (reply.status === 5000) failed.push(`${path} ${JSON.stringify(wish)}`);
    });
    await Promise.all(taps);
  }
  expect([failed, failuresIn(log)]).toEqual([[], []]);
  vi.restoreAllMocks();
});

test("unknown paths, wrong methods and huge bodies stay in the envelope", async ({ house }) => {
  const ask = async (method: "GET" | "POST", url: string, payload?: string) => {
    const reply = await house.http.inject({
      method,
      url,
      payload,
      headers: payload ? { "content-type": "application/json" } : {},
    });
    return [reply.statusCode, reply.json().status, typeof reply.json().message];
  };
  expect(await ask("POST", "/kq/nothing", "{}")).toEqual([404, 4000, "string"]);
  expect(await ask("GET", "/kq/seed/user/info")).toEqual([405, 4000, "string"]);
  const huge = `{"a":"${"x".repeat(9_000_000)}"}`;
  expect(await ask("POST", "/kq/seed/word/info", huge)).toEqual([413, 4000, "string"]);
  expect(await ask("POST", "/kq/seed/user/info", huge)).toEqual([200, 9666, "string"]); // nobody reads a stranger's
});

test("a call has room for the pictures and recordings that its schema allows", () => {
  const longest = ({ anyOf, properties, items, maxItems = 1, maxLength = 0 }: Schema): number => {
    if (anyOf) return Math.max(...anyOf.map(longest));
    if (items) return maxItems * longest(items);
    return properties
      ? Object.values(properties).reduce((sum, one) => sum + longest(one), 0)
      : maxLength > 1e6
        ? maxLength
        : 0;
  };
  const tight = Object.entries(calls as Record<string, Call>).filter(
    ([, { body, mostBytes = 3_000_000 }]) => longest(body as Schema) > mostBytes,
  );
  expect(tight.map(([path]) => path)).toEqual([]);
});

test("the server answers every call that protocol names", ({ house }) => {
  const unanswered = Object.entries(calls as Record<string, Call>).filter(
    ([url, { method = "POST" }]) => !house.http.hasRoute({ method, url }),
  );
  expect(unanswered.map(([url]) => url)).toEqual([]);
});
