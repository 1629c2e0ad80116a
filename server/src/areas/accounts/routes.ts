import type { Server } from "../../http/server.ts";
import { Refusal } from "../../http/refusal.ts";
import { accountOf, numbersOf, ownSubAccount, profileOf } from "./accounts.ts";
import { codeFor, sendCode, useCode } from "./loginCodes.ts";
import { refresh, signIn } from "./sessions.ts";
import { testSignIn } from "./testSignIn.ts";

export function accountRoutes(server: Server) {
  const { call, settings } = server;

  call("/kq/seed/oauth/sendcode", async ({ body, db, now, request }) => {
    await sendCode(db, settings.loginCodes, { ...body, address: request.ip, now });
    return null;
  });

  call("/kq/seed/oauth/loginbymobile", async ({ body: { mobile, securityCode }, db, now }) => {
    await useCode(db, settings.loginCodes, { mobile, codeType: codeFor.login, code: securityCode, now });
    const account = await accountOf(db, mobile);
    return { tokenInfo: await signIn(db, account.id, now), userInfo: await numbersOf(db, account) };
  });

  call("/kq/seed/user/chooseuser", async ({ body, learner, db, now }) => {
    const sub = await ownSubAccount(db, learner.id, body.userNo);
    if (!sub) throw new Refusal("没有这个子账号");
    return { tokenInfo: await signIn(db, sub.id, now) };
  });

  call("/kq/seed/user/refreshtoken", ({ body, db, now }) => refresh(db, body.refreshToken, now));

  call("/kq/seed/user/info", ({ learner, db }) => profileOf(db, learner.id));

  if (settings.testSignIn) testSignIn(server);
}
