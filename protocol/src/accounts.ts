import { Type } from "typebox";
import { type Call, Nothing, reply, RequestId, text } from "./call.ts";

export type Tokens = { accessToken: string; refreshToken: string };
/** `userNoA` and `userNoB` are empty while the learner has no such sub-account. */
export type AccountNumbers = { userNo: string; userNoA: string; userNoB: string };
export type Login = { tokenInfo: Tokens; userInfo: AccountNumbers };

export type UserProfile = AccountNumbers & {
  mobile: string;
  /** The number to which a code for unbinding goes. It still opens her account when `mobile` is empty: until she has bound a new one. */
  mobileBack: string;
  nickname: string;
  headPortrait: string;
  /** "sub" for a sub-account. */
  source: "" | "sub";
  /** She may invite others and earns points for it. */
  proxy: boolean;
};

/** What inviting others has brought. */
export type Referral = {
  proxyLevel: number;
  code: string;
  rule: string;
  /** Points: all, given out already, and left; what is left is worth about `canFee` yuan. */
  allFee: number;
  gotFee: number;
  getFee: number;
  canFee: number;
  /** `activityNum` words learned. */
  users: { userNo: string; activityNum: number; score: number }[];
};

/** Addresses are empty where the app has no store. */
export type AppStatus = { hasUpdate: boolean; androidApkUrl: string; iosStoreUrl: string };

/** A picture that the home shows once a visit, and in words what it says. type 2: show nothing, 3: a tap opens the page, 4: the tab. */
export type PopInfo =
  | { adImgUrl: string; type: 2 | 3 | 4; adRedirectUrl: string; title?: string }
  | { adImgUrl: ""; type: 0; adRedirectUrl: ""; title?: undefined };

/** How to reach the people who help: a number, an address to open, a picture with a code to scan. What isn't there is "". */
export type HelpDesk = { phone: string; url: string; picture: string };

export type DailySentence = { picture2: string; note: string; content: string };

const Month = Type.String({ pattern: "^[0-9]{4}-[0-9]{2}$" });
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
    body: Type.Object({
      mobile: Mobile,
      securityCode: Type.String({ pattern: "^[0-9]{4}$" }),
      /** Whose invitation brought her; it counts when the account is made. */
      inviteCode: Type.Optional(text(20)),
    }),
    reply: reply<Login>(),
  },
  /** For an app inside a chat app, which has asked the learner and got a code for her. */
  "/kq/seed/oauth/loginByWxApp": { who: "visitor", body: Type.Object({ code: text(200) }), reply: reply<Login>() },
  /** She goes to another address of the same server, and needn't sign in there: it opens once, for some minutes. */
  "/kq/seed/user/pass": { who: "learner", body: Nothing, reply: reply<{ pass: string }>() },
  "/kq/seed/oauth/loginbypass": {
    who: "visitor",
    body: Type.Object({ pass: text(100) }),
    reply: reply<{ tokenInfo: Tokens; userNo: string }>(),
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
  /** Ends the session on the server: a token that was left behind opens nothing any more. */
  "/kq/seed/user/signout": {
    who: "visitor",
    body: Type.Object({ refreshToken: text(200) }),
    reply: reply<null>(),
  },
  "/kq/seed/user/info": {
    who: "learner",
    body: Nothing,
    reply: reply<UserProfile>(),
  },
  "/kq/seed/user/updateUserInfo": {
    who: "learner",
    body: Type.Object({
      headUrl: Type.Optional(Type.String({ maxLength: 300, pattern: "^(https?:/)?/[^\\s]+$" })),
      nickname: Type.Optional(Type.String({ minLength: 1, maxLength: 15 })),
    }),
    reply: reply<null>(),
  },
  /** Deletes the account, its sub-accounts and all that they have learned. */
  "/kq/common/oauth/unbind": { who: "learner", body: Nothing, reply: reply<null>() },
  "/kq/common/oauth/bindMobile": {
    who: "learner",
    body: Type.Object({ mobile: Mobile, securityCode: Type.String({ pattern: "^[0-9]{4}$" }) }),
    reply: reply<null>(),
  },
  /** The code went to the number that is bound. She can still sign in with it until another one is. */
  "/kq/seed/user/unbindMobile": {
    who: "learner",
    body: Type.Object({ mobile: Mobile, securityCode: Type.String({ pattern: "^[0-9]{4}$" }) }),
    reply: reply<null>(),
  },
  /** type 1: sub-account A, 2: B. handleType 2: may sign in, 1: may not, and is signed out at once. */
  "/kq/seed/user/updateattachuser": {
    who: "learner",
    body: Type.Object({
      type: Type.Union([Type.Literal(1), Type.Literal(2)]),
      handleType: Type.Union([Type.Literal(1), Type.Literal(2)]),
    }),
    reply: reply<null>(),
  },
  "/kq/phone/share/proxy/users": { who: "learner", body: Nothing, reply: reply<Referral>() },
  /** Once a month a learner is asked what she wishes for: `month` is there when it is time. */
  "/kq/seed/wish-pool/state": {
    who: "learner",
    body: Type.Object({ requestId: RequestId }),
    reply: reply<{ month?: string }>(),
  },
  /** True when the question is hers to show: on one phone, once. */
  "/kq/seed/wish-pool/claim": {
    who: "learner",
    body: Type.Object({ month: Month, requestId: RequestId }),
    reply: reply<boolean>(),
  },
  /** She hasn't seen it after all. */
  "/kq/seed/wish-pool/cancel-claim": {
    who: "learner",
    body: Type.Object({ month: Month, requestId: RequestId }),
    reply: reply<null>(),
  },
  /** Pictures as Base64, 2 MB each at most. */
  "/kq/seed/wish-pool/submit": {
    mostBytes: 9_000_000,
    who: "learner",
    body: Type.Object({
      requestId: RequestId,
      content: text(1000),
      images: Type.Array(text(2_796_204), { maxItems: 3 }),
    }),
    reply: reply<null>(),
  },
  "/kq/seed/user/feedback": {
    who: "learner",
    body: Type.Object({ content: Type.String({ minLength: 1, maxLength: 1000 }) }),
    reply: reply<null>(),
  },
  /** The code with which a friend is invited. */
  "/kq/phone/share/code": { who: "learner", body: Nothing, reply: reply<{ code: string }>() },
  /** Whether the chat app's features are open. */
  "/kq/seed/user/app/status/v2": { who: "visitor", body: Type.Object({ platform: text(40) }), reply: reply<boolean>() },
  "/kq/seed/user/app/status/update": { who: "visitor", body: Nothing, reply: reply<AppStatus>() },
  "/kq/seed/user/pop": { who: "anybody", body: Nothing, reply: reply<PopInfo>() },
  /** `title` is the day as yyyy-mm-dd. */
  "/kq/seed/daily/sentence": {
    who: "visitor",
    body: Type.Object({ title: Type.String({ pattern: "^[0-9]{4}-(0[1-9]|1[0-2])-(0[1-9]|[12][0-9]|3[01])$" }) }),
    reply: reply<DailySentence>(),
  },
  "/kq/seed/user/helpdesk": { who: "visitor", body: Nothing, reply: reply<HelpDesk>() },
  /** A ticket by which the people at the desk know who has turned to them. */
  "/kq/wx/contact/intent": {
    who: "learner",
    body: Type.Object({ purpose: Type.Literal("CUSTOMER_SERVICE") }),
    reply: reply<{ ticket: string }>(),
  },
} as const satisfies Record<string, Call>;
