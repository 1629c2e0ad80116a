import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import type { Body, Path } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import sharp from "sharp";
import { expect, vi } from "vitest";
import { House, test } from "../../testHouse.ts";
import { feedback, wishPictures } from "./tables.ts";

const mobile = "13800138000";
const minutes = (count: number) => count * 60_000;

/** What the server wrote to its terminal, where a learner of a house without a text-message service reads her code. */
async function codeSentTo(house: House, to = mobile, codeType: 2 | 3 = 3) {
  const terminal = vi.spyOn(console, "log").mockImplementation(() => {});
  const reply = await house.send("/kq/seed/oauth/sendcode", { mobile: to, codeType });
  const line = String(terminal.mock.lastCall);
  terminal.mockRestore();
  expect(reply).toEqual({ status: 1001, datas: null, message: "" });
  expect(line).toMatch(new RegExp(`^login code ${to} [0-9]{4}$`));
  return line.slice(-4);
}
const logIn = (house: House, securityCode: string, as = mobile) =>
  house.send("/kq/seed/oauth/loginbymobile", { mobile: as, securityCode });
const otherThan = (code: string) => (code === "0000" ? "1111" : "0000");

test("a new number becomes an account, and stays the same one", async ({ house }) => {
  const first = await logIn(house, await codeSentTo(house));
  expect(first.datas.userInfo).toMatchObject({ userNoA: "", userNoB: "" });
  house.now = new Date(house.now.getTime() + minutes(2));
  const second = await logIn(house, await codeSentTo(house));
  expect(second.datas.userInfo).toEqual(first.datas.userInfo);
  const info = await house.send("/kq/seed/user/info", {}, second.datas.tokenInfo.accessToken);
  expect(info.datas).toMatchObject({ mobile, userNo: first.datas.userInfo.userNo });
});

test("a code works once, for its number, for some minutes and some tries", async ({ house }) => {
  const code = await codeSentTo(house);
  expect((await logIn(house, code, "13800138001")).status).toBe(4000);
  expect((await logIn(house, otherThan(code))).message).toBe("验证码错误或已过期");
  const both = await Promise.all([logIn(house, code), logIn(house, code)]);
  expect(both.map((reply) => reply.status).sort()).toEqual([1001, 4000]);

  house.now = new Date(house.now.getTime() + minutes(2));
  const late = await codeSentTo(house);
  house.now = new Date(house.now.getTime() + minutes(6));
  expect((await logIn(house, late)).status).toBe(4000);

  const guessed = await codeSentTo(house);
  await Promise.all(Array.from({ length: 5 }, () => logIn(house, otherThan(guessed))));
  expect((await logIn(house, guessed)).status).toBe(4000);
});

test("nobody can flood a number or the text-message service", async ({ db }) => {
  const house = await House.open(db, { LOGIN_CODES_PER_NUMBER: "2", LOGIN_CODES_PER_ADDRESS: "4" });
  const ask = (to = mobile) => house.send("/kq/seed/oauth/sendcode", { mobile: to, codeType: 3 });
  const terminal = vi.spyOn(console, "log").mockImplementation(() => {});
  const atOnce = await Promise.all(Array.from({ length: 8 }, () => ask()));
  expect(atOnce.filter((reply) => reply.status === 1001)).toHaveLength(1);
  house.now = new Date(house.now.getTime() + 18_000);
  expect((await ask()).message).toBe("验证码已发送，请42秒后再试");
  house.now = new Date(house.now.getTime() + minutes(2));
  expect((await ask()).status).toBe(1001);
  house.now = new Date(house.now.getTime() + minutes(2));
  expect((await ask()).message).toContain("明天");
  expect((await ask("13800138001")).status).toBe(1001);
  expect((await ask("13800138002")).status).toBe(1001);
  expect((await ask("13800138003")).message).toContain("频繁");
  terminal.mockRestore();
  await house.http.close();
});

test("whoever guesses codes over many numbers is stopped, and a class that signs in at once isn't", async ({
  house,
}) => {
  const mobileOf = (n: number) => String(13_900_000_000 + n);
  const codes = [];
  for (let n = 0; n < 60; n++) codes.push(await codeSentTo(house, mobileOf(n)));
  const slips = await Promise.all(codes.slice(0, 25).map((code, n) => logIn(house, otherThan(code), mobileOf(n))));
  expect(new Set(slips.map((reply) => reply.message))).toEqual(new Set(["验证码错误或已过期"]));
  const all = await Promise.all(codes.map((code, n) => logIn(house, code, mobileOf(n))));
  expect(all.filter((reply) => reply.status === 1001)).toHaveLength(60);

  house.now = new Date(house.now.getTime() + minutes(61));
  const guesses = Array.from({ length: 40 }, (_, n) => logIn(house, "0000", mobileOf(100 + n)));
  await Promise.all(guesses);
  expect((await logIn(house, "0000", mobileOf(200))).message).toContain("一小时后");
  // A classmate behind the same address has got hers.
  const hers = await codeSentTo(house, mobileOf(300));
  expect((await logIn(house, hers, mobileOf(300))).status).toBe(1001);
  house.now = new Date(house.now.getTime() + minutes(61));
  expect((await logIn(house, "0000", mobileOf(200))).message).toBe("验证码错误或已过期");
});

test("a forged address is no other one, and whoever asks for somebody's codes leaves her some", async ({ db }) => {
  const house = await House.open(db, { TRUST_PROXY: "1" });
  const terminal = vi.spyOn(console, "log").mockImplementation(() => {});
  const ask = async (forwarded: string) => {
    house.now = new Date(house.now.getTime() + minutes(2));
    const headers = { "x-forwarded-for": forwarded };
    const payload = { mobile, codeType: 3 };
    return (await house.http.inject({ method: "POST", url: "/kq/seed/oauth/sendcode", payload, headers })).json()
      .status;
  };
  for (let n = 0; n < 6; n++) expect(await ask(`9.9.9.${n}, 1.1.1.1`)).toBe(1001);
  expect(await ask("9.9.9.9, 1.1.1.1")).toBe(4000);
  expect(await ask("2.2.2.2")).toBe(1001);
  terminal.mockRestore();
  await house.http.close();
});

test("signing out ends the session on the server; who comes now and then stays signed in", async ({ house }) => {
  const { tokenInfo } = (await logIn(house, await codeSentTo(house))).datas;
  const renew = () => house.send("/kq/seed/user/refreshtoken", { refreshToken: tokenInfo.refreshToken });
  for (let month = 0; month < 12; month++) {
    house.now = new Date(house.now.getTime() + minutes(60 * 24 * 30));
    expect((await renew()).status).toBe(1001);
  }
  const { accessToken } = (await renew()).datas;
  await house.send("/kq/seed/user/signout", { refreshToken: tokenInfo.refreshToken });
  expect((await house.send("/kq/seed/user/info", {}, accessToken)).status).toBe(9104);
  expect((await renew()).status).toBe(9105);
});

test("a pass signs her in at another address: once, soon, and in no other way", async ({ house }) => {
  const ann = await house.learner();
  const enter = (pass: string) => house.send("/kq/seed/oauth/loginbypass", { pass });
  const { pass } = await ann.ask("/kq/seed/user/pass", {});
  expect((await house.send("/kq/seed/user/refreshtoken", { refreshToken: pass })).status).toBe(9105);
  const { tokenInfo, userNo } = (await enter(pass)).datas;
  expect(userNo).toBe(ann.userNo);
  expect((await house.send("/kq/seed/user/info", {}, tokenInfo.accessToken)).datas.userNo).toBe(ann.userNo);
  expect((await enter(pass)).status).toBe(4000);
  const late = await ann.ask("/kq/seed/user/pass", {});
  house.now = new Date(house.now.getTime() + minutes(4));
  expect((await enter(late.pass)).status).toBe(4000);
});

test("a refresh gives a new access token, ends the old one and keeps the refresh token", async ({ house }) => {
  const { tokenInfo } = (await logIn(house, await codeSentTo(house))).datas;
  const info = (token: string) => house.send("/kq/seed/user/info", {}, token);
  const renew = () =>
    house.send("/kq/seed/user/refreshtoken", { refreshToken: tokenInfo.refreshToken }, tokenInfo.accessToken);
  house.now = new Date(house.now.getTime() + minutes(60 * 24 * 30));
  expect((await info(tokenInfo.accessToken)).status).toBe(9104);
  const { accessToken } = (await renew()).datas;
  expect((await info(accessToken)).status).toBe(1001);
  expect((await info(tokenInfo.accessToken)).status).toBe(9104);
  expect((await renew()).status).toBe(1001);
  house.now = new Date(house.now.getTime() + minutes(60 * 24 * 365));
  expect((await renew()).status).toBe(9105);
  expect((await info("")).status).toBe(9666);
});

test("a learner chooses among her own sub-accounts only", async ({ db }) => {
  const house = await House.open(db, { TEST_SIGN_IN: "1" });
  const signIn = async (payload: object) =>
    (await house.http.inject({ method: "POST", url: "/test/sign-in", payload })).json().datas;
  const ann = await signIn({ mobile, subAccounts: ["b"] });
  const bob = await signIn({ mobile: "13800138001" });
  expect(ann.userInfo).toEqual({ userNo: ann.userInfo.userNo, userNoA: "", userNoB: `${ann.userInfo.userNo}b` });
  const choose = (userNo: string, who: typeof ann) =>
    house.send("/kq/seed/user/chooseuser", { userNo }, who.tokenInfo.accessToken);
  expect((await choose(ann.userInfo.userNoB, bob)).status).toBe(4000);
  expect((await choose(`${ann.userInfo.userNo}a`, ann)).status).toBe(4000);
  const { tokenInfo } = (await choose(ann.userInfo.userNoB, ann)).datas;
  const sub = await house.send("/kq/seed/user/info", {}, tokenInfo.accessToken);
  expect(sub.datas).toMatchObject({ userNo: ann.userInfo.userNoB, source: "sub", mobile: "" });
  await house.http.close();
});

test("without its setting the journeys' sign-in doesn't exist", async ({ house }) => {
  const reply = await house.http.inject({ method: "POST", url: "/test/sign-in", payload: { mobile } });
  expect(reply.json().status).not.toBe(1001);
});

test("a learner's profile, invite code and feedback are hers, and all of it goes with her account", async ({
  house,
}) => {
  const signIn = async (to: string) =>
    (await logIn(house, await codeSentTo(house, to), to)).datas.tokenInfo.accessToken;
  const [ann, bob] = [await signIn(mobile), await signIn("13800138001")];
  const ask = <P extends Path>(path: P, body: Body<P>, token = ann) => house.send(path, body, token);
  await ask("/kq/seed/user/updateUserInfo", { nickname: "安安" });
  await ask("/kq/seed/user/updateUserInfo", { headUrl: "/resource/zuzozaz/img/headImage/m1.png" });
  expect((await ask("/kq/seed/user/info", {})).datas).toMatchObject({
    nickname: "安安",
    headPortrait: "/resource/zuzozaz/img/headImage/m1.png",
  });

  const codes = await Promise.all(Array.from({ length: 5 }, () => ask("/kq/phone/share/code", {})));
  expect(new Set(codes.map((reply) => reply.datas.code)).size).toBe(1);
  expect(codes[0]!.datas.code).toMatch(/^[2-9A-HJ-NP-Z]{6}$/);

  await ask("/kq/seed/user/feedback", { content: "再来一本词书" });
  expect((await ask("/kq/common/oauth/unbind", {})).status).toBe(1001);
  expect((await ask("/kq/seed/user/info", {})).status).toBe(9104);
  expect(await house.db.$count(feedback)).toBe(0);
  expect((await ask("/kq/seed/user/info", {}, bob)).status).toBe(1001);
});

test("a native app hears of a newer one where its phone gets it; a browser never does", async ({ db }) => {
  const house = await House.open(db, { APP_BUILD: "200", ANDROID_APK_URL: "https://example.com/app.apk" });
  const hears = async (headers: Record<string, string>) =>
    (await house.http.inject({ method: "POST", url: "/kq/seed/user/app/status/update", payload: {}, headers })).json()
      .datas.hasUpdate;
  expect(await hears({ ctype: "android", bid: "194", utype: "android" })).toBe(true);
  expect(await hears({ ctype: "android", bid: "200", utype: "android" })).toBe(false);
  expect(await hears({ ctype: "ios", bid: "194", utype: "ios" })).toBe(false);
  expect(await hears({ ctype: "android", bid: "194", utype: "web" })).toBe(false);
  await house.http.close();
});

test("the sentence of a day is the same for everybody, and another one the next day", async ({ house }) => {
  const sentenceOf = async (title: string) => (await house.send("/kq/seed/daily/sentence", { title })).datas;
  expect(await sentenceOf("2026-03-02")).toEqual(await sentenceOf("2026-03-02"));
  expect((await sentenceOf("2026-03-02")).content).not.toBe("");
  expect((await house.send("/kq/seed/daily/sentence", { title: "2026-99-99" })).status).toBe(4000);
});

test("a phone is bound by its code, and nobody learns whose another number is", async ({ house }) => {
  const signIn = async (to: string) =>
    (await logIn(house, await codeSentTo(house, to), to)).datas.tokenInfo.accessToken;
  const [ann, bob] = [await signIn(mobile), await signIn("13800138001")];
  const later = () => (house.now = new Date(house.now.getTime() + minutes(2)));
  const code = async (to: string) => {
    later();
    return codeSentTo(house, to, 2);
  };
  const [unbind, bind] = ["/kq/seed/user/unbindMobile", "/kq/common/oauth/bindMobile"] as const;
  const stranger = { mobile: "13800138001", securityCode: await code("13800138001") };
  expect((await house.send(unbind, stranger, ann)).status).toBe(4000); // only her own number
  expect((await house.send(unbind, { mobile, securityCode: await code(mobile) }, ann)).status).toBe(1001);
  expect((await house.send(bind, stranger, ann)).message).toBe("这个手机号不能绑定，请换一个");
  // Until she has bound another one, the old number still finds her.
  later();
  const again = await logIn(house, await codeSentTo(house, mobile), mobile);
  const { userNo } = (await house.send("/kq/seed/user/info", {}, ann)).datas;
  expect(again.datas.userInfo.userNo).toBe(userNo);
  expect((await house.send(unbind, { mobile, securityCode: await code(mobile) }, ann)).status).toBe(1001);
  const free = "13800138002";
  expect((await house.send(bind, { mobile: free, securityCode: await code(free) }, ann)).status).toBe(1001);
  expect((await house.send("/kq/seed/user/info", {}, ann)).datas.mobile).toBe(free);
  expect((await house.send("/kq/seed/user/info", {}, bob)).datas.mobile).toBe("13800138001");
});

test("a chat app's learner is known by its code, and a code that it doesn't know opens nothing", async ({ db }) => {
  const chatApp = createServer((request, reply) => {
    void text(request).then((body) =>
      reply.end(JSON.stringify(body.includes("good") ? { openId: "ann at the chat app" } : {})),
    );
  }).listen(0, "127.0.0.1");
  await once(chatApp, "listening");
  const address = `http://127.0.0.1:${(chatApp.address() as AddressInfo).port}/`;
  const house = await House.open(db, { CHAT_SIGN_IN_URL: address });
  const enter = (code: string) => house.send("/kq/seed/oauth/loginByWxApp", { code });
  const [first, again] = [await enter("good 1"), await enter("good 2")];
  expect(first.datas.userInfo.userNo).toMatch(/^\d{9}$/);
  expect(again.datas.userInfo).toEqual(first.datas.userInfo);
  expect((await enter("bad")).status).toBe(4000);
  await house.http.close();
  chatApp.close();
});

test("a sub-account that is switched off is out at once, and finds its words again when it is back", async ({
  house,
}) => {
  const ann = await house.learner();
  const turn = (handleType: 1 | 2) => ann.ask("/kq/seed/user/updateattachuser", { type: 1, handleType });
  const child = async () => {
    const { userNoA } = await ann.ask("/kq/seed/user/info", {});
    return (await ann.ask("/kq/seed/user/chooseuser", { userNo: userNoA })).tokenInfo.accessToken;
  };
  await Promise.all([turn(2), turn(2), turn(2)]); // taps that come at once
  const token = await child();
  await house.send("/kq/seed/user/updateUserInfo", { nickname: " 小安 " }, token);
  for (const path of ["/kq/phone/share/proxy/users", "/kq/phone/share/code", "/kq/common/oauth/unbind"] as const)
    expect((await house.send(path, {}, token)).status).toBe(4000);
  await turn(1);
  expect((await house.send("/kq/seed/user/info", {}, token)).status).toBe(9104);
  expect((await ann.ask("/kq/seed/user/info", {})).userNoA).toBe("");
  await turn(2);
  expect((await house.send("/kq/seed/user/info", {}, await child())).datas.nickname).toBe("小安");
});

test("a face is one of those that are offered, and a picture for a wish is cleaned first", async ({ house }) => {
  const ann = await house.learner();
  const face = (headUrl: string) => ann.send("/kq/seed/user/updateUserInfo", { headUrl });
  expect((await face("/resource/zuzozaz/img/headImage/vq1.png")).status).toBe(1001);
  for (const other of ["https://example.com/a.png", "/resource/zuzozaz/img/headImage/../../x.png"])
    expect((await face(other)).status).toBe(4000);
  const { headers, rawPayload } = await house.http.inject("/resource/zuzozaz/img/headImage/vq1.png");
  expect([headers["content-type"], rawPayload.subarray(1, 4).toString()]).toEqual(["image/png", "PNG"]);

  const photo = await sharp({ create: { width: 2400, height: 1200, channels: 3, background: "teal" } })
    .withExif({ IFD3: { GPSLatitude: "31/1 13/1 0/1" } })
    .jpeg()
    .toBuffer();
  const wish = (requestId: string, images: string[]) =>
    ann.send("/kq/seed/wish-pool/submit", { requestId, content: "想要夜间模式", images });
  expect((await wish("1", [Buffer.from("<svg xmlns='http://www.w3.org/2000/svg'/>").toString("base64")])).status).toBe(
    4000,
  );
  for (let tries = 0; tries < 2; tries++) expect((await wish("2", [photo.toString("base64")])).status).toBe(1001);
  const kept = await house.db.select().from(wishPictures);
  expect(kept).toHaveLength(1);
  const { width, format, exif } = await sharp(kept[0]!.picture).metadata();
  expect({ width, format, exif }).toEqual({ width: 1600, format: "webp", exif: undefined });
});

test("after a month of study she is asked once a month what she wishes for, on one phone", async ({ house }) => {
  const ann = await house.learner();
  const state = async () => (await ann.ask("/kq/seed/wish-pool/state", { requestId: "s" })).month;
  expect(await state()).toBeUndefined();
  await house.db.execute(sql`insert into study_days (account_id, day, learned, reviewed)
    select ${ann.id}, to_char(date '2026-01-01' + n, 'YYYY-MM-DD'), 1, 0 from generate_series(1, 30) n`);
  expect(await state()).toBeUndefined(); // first comes the day's work
  await house.db.execute(
    sql`insert into study_days (account_id, day, learned, reviewed) values (${ann.id}, '2026-03-02', 5, 0)`,
  );
  expect(await state()).toBe("2026-03");
  const claim = (requestId: string) => ann.ask("/kq/seed/wish-pool/claim", { month: "2026-03", requestId });
  expect([await claim("phone"), await claim("tablet"), await claim("phone")]).toEqual([true, false, true]);
  expect(await state()).toBeUndefined();
  await ann.ask("/kq/seed/wish-pool/cancel-claim", { month: "2026-03", requestId: "phone" });
  expect(await state()).toBe("2026-03");
  await ann.ask("/kq/seed/wish-pool/submit", { requestId: "w", content: "想要夜间模式", images: [] });
  expect(await state()).toBeUndefined();
});

test("an invitation brings points once the friend has learned ten words", async ({ house }) => {
  const ann = await house.learner();
  const { code } = await ann.ask("/kq/phone/share/code", {});
  const login = { mobile, securityCode: await codeSentTo(house), inviteCode: code };
  const friend = (await house.send("/kq/seed/oauth/loginbymobile", login)).datas;
  const summary = async () => {
    const { allFee, users } = await ann.ask("/kq/phone/share/proxy/users", {});
    return [allFee, users];
  };
  expect(await summary()).toEqual([0, [{ userNo: friend.userInfo.userNo, activityNum: 0, score: 0 }]]);
  const { rows } = await house.db.execute<{ id: number }>(sql`select id from words where taught order by id limit 10`);
  for (const { id } of rows)
    await house.send("/kq/wordreview/commit", { wordId: id, star: 3 }, friend.tokenInfo.accessToken);
  expect(await summary()).toEqual([2, [{ userNo: friend.userInfo.userNo, activityNum: 10, score: 2 }]]);
});
