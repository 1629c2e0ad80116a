import { Type } from "typebox";
import { Nothing, reply, text } from "./call.ts";

export type Tokens = { accessToken: string; refreshToken: string };
/** `userNoA` and `userNoB` are empty while the learner has no such sub-account. */
export type AccountNumbers = { userNo: string; userNoA: string; userNoB: string };

const Mobile = Type.String({ pattern: "^1[0-9]{10}$" });

export const accountCalls = {
  /** codeType 3: login; 2: binding a phone. */
  "/kq/seed/oauth/sendcode": {
    who: "anybody",
    body: Type.Object({ mobile: Mobile, codeType: Type.Union([Type.Literal(2), Type.Literal(3)]) }),
    reply: reply<null>(),
  },
  "/kq/seed/oauth/loginbymobile": {
    who: "anybody",
    body: Type.Object({ mobile: Mobile, securityCode: Type.String({ pattern: "^[0-9]{4}$" }) }),
    reply: reply<{ tokenInfo: Tokens; userInfo: AccountNumbers }>(),
  },
  "/kq/seed/user/chooseuser": {
    who: "learner",
    body: Type.Object({ userNo: text(40) }),
    reply: reply<{ tokenInfo: Tokens }>(),
  },
  "/kq/seed/user/refreshtoken": {
    who: "anybody",
    body: Type.Object({ refreshToken: text(200) }),
    reply: reply<{ accessToken: string }>(),
  },
  "/kq/seed/user/info": {
    who: "learner",
    body: Nothing,
    reply: reply<AccountNumbers & { mobile: string; nickname: string; headPortrait: string }>(),
  },
} as const;
