import type { PetAction, PetActions, ToldToPet } from "@velmo/protocol";
import { isPersonalBook } from "@velmo/rules";
import { useAppSettingStore } from "../../core/appSetting";
import { getPetChatStatus, postPetAction } from "../../core/calls/pet";
import { isFromBefore, keepReply, orKept } from "../../core/keptReplies";
import { getBookIndex } from "../../core/calls/study";
import { links } from "../../core/links";
import { noteMistake } from "../../core/mistakes";
import { accountNumber, hasToken, privateKey } from "../../core/session";
import { whenSignedIn } from "../../core/signedIn";
import { copyToClipboard } from "../../platform/clipboard";
import { Hitch } from "../../platform/hitch";
import { whileHere } from "../../platform/pages/over";
import { navigateTo, switchTab } from "../../platform/pages/stack";
import { chatApp } from "../../platform/share";
import { readStored, writeStored } from "../../platform/storage";
import { createPushToTalk } from "./recordSpeech";

/** What goes to the server as it comes. Whatever stands neither here nor in `answers` is no wish of the room. */
const passedOn = {
  purchase: true,
  draw: true,
  use: true,
  rename: true,
  activity: true,
  medals: true,
  diary: true,
  friends: true,
  "friend-request": true,
  "friend-answer": true,
  leaderboard: true,
  "leaderboard-preview": true,
  "leaderboard-like": true,
  report: true,
  nickname: true,
  "social-room": true,
  "social-use": true,
  yard: true,
  plant: true,
  "race-books": true,
  "race-units": true,
  "race-list": true,
  "race-create": true,
  "race-join": true,
  "race-start": true,
  "race-cancel": true,
  "race-state": true,
  "race-answer": true,
} as const satisfies Partial<Record<PetAction, true>>;
type PassedOn = keyof typeof passedOn;
/** What the server answers to these is her whole room. */
const tellRoom = new Set<string>(["purchase", "draw", "use", "social-use", "rename"] satisfies PassedOn[]);
type DoneHere = Exclude<PetAction, PassedOn>;

const withoutCode = () => new Hitch("好友码尚未同步");
/** Where somebody who isn't here yet finds the friend's code and the way into the app. */
export function buildPetInviteLink(code: unknown) {
  if (typeof code !== "string" || !/^[0-9a-z]{6}$/i.test(code)) throw withoutCode();
  return `${location.origin}/zolu-invite/index.html?code=${code.toUpperCase()}`;
}
async function copy(text: string, failure: string) {
  if (!(await copyToClipboard(text))) throw new Hitch(failure);
}
async function sendInvitation(code: unknown) {
  const url = buildPetInviteLink(code);
  if (!chatApp.sendCard) throw new Hitch("当前 App 安装包没有启用微信分享");
  const text = "仅限新用户，注册后 24 小时内首次填写好友码，双方各得 100 鸭币。";
  try {
    await chatApp.sendCard({ title: "一起养丫丫", text, url, picture: "/static/zolu/invite-card.png" });
  } catch (failure) {
    const why = failure instanceof Error ? failure.message : "";
    if (/cancel|取消/i.test(why)) throw new Hitch("已取消分享");
    if (/not installed|未安装|没有安装/.test(why)) throw new Hitch("这台设备还没有安装微信");
    throw new Hitch("微信卡片未能打开，请重试");
  }
}

const roomPath = "/kq/seed/zolu/room";
async function passOn(action: PassedOn, body: object) {
  const learner = accountNumber();
  const reply = await postPetAction(action, body as never);
  // Without a network what she has just bought is still hers.
  if (tellRoom.has(action) && learner === accountNumber()) void keepReply(roomPath, {}, reply);
  return reply;
}
/** Without a network she finds him as he was. */
async function lookAtRoom() {
  const room = await orKept(roomPath, {}, () => postPetAction("room", {}));
  // What she got for a new level is told once.
  return isFromBefore(room) ? { ...room, levelReward: undefined } : room;
}
const lookAtCatalogue = () => orKept("/kq/seed/zolu/catalog", {}, () => postPetAction("catalog", {}));
/** A learned word is the check-in that he waits for; the home lies below, and is enough for whoever has no book yet. */
async function openTodaysWords() {
  await switchTab(links.home());
  const today = hasToken() ? await whileHere(getBookIndex().catch(noteMistake)) : undefined;
  if (!today?.book || today.finish) return;
  const { book, needReviewCount } = today;
  if (needReviewCount || !isPersonalBook(book.id))
    await navigateTo(links.todaysWords(book.id, needReviewCount ? "review" : undefined));
}

/** Answers what Zolu's room asks: some things by itself, all others with the server's help. */
export function createPetBridgeHandler() {
  const speech = createPushToTalk();
  let catalogue: ReturnType<typeof lookAtCatalogue> | undefined;
  /** Whoever asks meanwhile gets the same goods. */
  const catalog = () => (catalogue ??= lookAtCatalogue().finally(() => (catalogue = undefined)));

  let availability: Promise<boolean> | undefined;
  function isChatOpen() {
    const asked = (availability ??= getPetChatStatus("pet").then(
      (isOpen) => isOpen === true,
      () => {
        if (availability === asked) availability = undefined; // nobody has said no
        return false;
      },
    ));
    return asked;
  }

  const answers: { [Action in DoneHere]: (body: PetActions[Action]["body"], id: string) => unknown } = {
    release: ({ id, cancel: isCancelled }) => speech.release(id, isCancelled === true),
    learn: openTodaysWords,
    login: () => whenSignedIn(() => undefined),
    catalog,
    "chat-availability": isChatOpen,
    room: () => (hasToken() ? lookAtRoom() : catalog()),
    "share-friend-invite": ({ code }) => sendInvitation(code),
    "copy-friend-invite": ({ code }) => copy(buildPetInviteLink(code), "邀请链接复制失败，请重试"),
    "copy-friend-code": ({ code }) => {
      if (typeof code !== "string" || !/^([0-9a-z]{6}|[0-9a-f]{16})$/i.test(code)) throw withoutCode();
      return copy(code, "复制好友码失败");
    },
    async chat(body) {
      const memory = privateKey("toldToPet");
      const knows = readStored<ToldToPet>(memory) ?? {};
      const { curBook } = useAppSettingStore();
      const reply = await postPetAction("chat", { ...body, knows, mainBookVersion: 1, curBook });
      if (reply.knows && memory === privateKey("toldToPet")) writeStored(memory, reply.knows);
      return reply;
    },
    listen: async (_, id) => postPetAction("transcribe", { audioBase64: await speech.listen(id) }),
  };
  const forEverybody = new Set<string>(["release", "learn", "login", "catalog", "chat-availability", "room"]);

  async function handle(action: string, body: object, id: string): Promise<unknown> {
    if (action === "chat" || action === "listen") {
      const asked = isChatOpen();
      if (!(await asked) || asked !== availability) throw new Hitch("聊聊暂未开放");
    }
    if (!forEverybody.has(action) && !hasToken()) throw new Hitch("登录Velmo单词后就可以使用啦");
    if (Object.hasOwn(passedOn, action)) return passOn(action as PassedOn, body);
    if (!Object.hasOwn(answers, action)) throw new Hitch("未知的小屋操作");
    return answers[action as DoneHere](body as never, id);
  }

  /** She has left the tab: nobody listens any more, and until she comes back chat may have opened. */
  function cancel() {
    availability = undefined;
    speech.release(undefined, true);
  }
  return { handle, cancel };
}
