import { Type } from "typebox";
import { type Call, Nothing, reply, text } from "./call.ts";

export type Tokens = { accessToken: string; refreshToken: string };
/** `userNoA` and `userNoB` are empty while the learner has no such sub-account. */
export type AccountNumbers = { userNo: string; userNoA: string; userNoB: string };
export type Login = { tokenInfo: Tokens; userInfo: AccountNumbers };

export type UserProfile = AccountNumbers & {
  mobile: string;
  /** The number to which a code for unbinding goes. */
  mobileBack: string;
  nickname: string;
  headPortrait: string;
  /** "sub" for a sub-account. */
  source: "" | "sub";
};

const Mobile = Type.String({ pattern: "^1[0-9]{10}$" });

export const accountCalls = {
  /** codeType 3: login; 2: binding a phone. */
  "/kq/seed/oauth/sendcode": {
    who: "visitor",
    body: Type.Object({ mobile: Mobile, codeType: Type.Union([Type.Literal(2), Type.Literal(3)]) }),
    reply: reply<null>(),
  },
  "/kq/seed/oauth/loginbymobile": {
    who: "visitor",
    body: Type.Object({ mobile: Mobile, securityCode: Type.String({ pattern: "^[0-9]{4}$" }) }),
    reply: reply<Login>(),
  },
  /** The main account's number followed by "a" or "b". */
  "/kq/seed/user/chooseuser": {
    who: "learner",
    body: Type.Object({ userNo: text(40) }),
    reply: reply<{ tokenInfo: Tokens }>(),
  },
  /** Gives a new access token; the refresh token stays. */
  "/kq/seed/user/refreshtoken": {
    who: "visitor",
    body: Type.Object({ refreshToken: text(200) }),
    reply: reply<{ accessToken: string }>(),
  },
  "/kq/seed/user/info": {
    who: "learner",
    body: Nothing,
    reply: reply<UserProfile>(),
  },
} as const satisfies Record<string, Call>;
