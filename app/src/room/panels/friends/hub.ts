import type { FriendEntry, RaceSummary } from "@velmo/protocol";
import { ref, shallowRef, watch } from "vue";
import { noteMistake } from "../../../core/mistakes";
import { Hitch } from "../../../platform/hitch";
import { closesWithBack } from "../../back";
import { roomEvents } from "../../events";
import { requestHost } from "../../host";
import { interactionBusyReason, isPetFree, startAction } from "../../actions";
import { findInteraction, labelOf } from "../../interactions";
import { company, isResting, outing, picture, sayForNow, showHint, showInvite, visitTarget } from "../../page";
import { goTo, route } from "../../route";
import {
  applyVisitLayout,
  isReferralEntryVisible,
  logActivity,
  ownSocialLayout,
  petLevel,
  refreshRoom,
  restoreOwnLayout,
  roomState,
  visitLayout,
} from "../../state";
import { isPendingInvitation, isUnderWay } from "../race/races";
import { showPlace } from "../views/place";
import { createFriendList } from "./friendList";
import { createNotices, type Notice } from "./notices";
import { isOpen, joinedRace, waiting } from "./shown";
import { createVisits } from "./visits";

/*
 * Everybody else in Zolu's life: asked for every 15 s while she looks at the room.
 */

const tickMs = 15_000;
/** She sees what she has changed before her friends do. */
const givesWayMs = 300;
/** Before he has hatched, there are no friends. */
const learner = () => (roomState.account && petLevel() > 1 ? roomState.account : "");
const isFilmOn = () => document.documentElement.dataset.intro === "playing";
const isInRoom = () => !document.hidden && route.value === "room" && outing.value === "home" && !isFilmOn();

/** Why a visit came to nothing: the sheet of friends says it once. */
export const whyHome = ref("");

export const notices = createNotices(answerYes);
export const friends = createFriendList(requestHost, learner, {
  friends: notices.setFriends,
  deeds: () => roomEvents.emit("zolu-medals-refresh"),
  coins(reward) {
    if (reward) showHint(`新朋友填了你的好友码，金币 +${reward}`);
    void refreshRoom();
  },
});
export const visits = createVisits({
  ask: requestHost,
  account: () => roomState.account,
  level: petLevel,
  isAway: () => document.hidden || route.value === "shop",
  ownLayout: ownSocialLayout,
  restoreLayout: restoreOwnLayout,
  arrived: () => logActivity("milestone", "friendVisit"),
  failed(message) {
    whyHome.value = message;
    isOpen.value = true;
  },
});
closesWithBack(() => visits.state.friend !== undefined, visits.goHome, true);

async function answerYes(notice: Notice) {
  if ("friend" in notice) return friends.answer(notice.friend, true);
  const { account = "" } = roomState;
  const race = await requestHost("race-join", { raceId: notice.race.id, account });
  if (account !== roomState.account) return;
  if (!race.joined || race.status === "cancelled") throw new Hitch("邀请已失效");
  void refreshRoom();
  // She may have gone into the shop meanwhile: the race waits in the list.
  if (route.value !== "room") return;
  joinedRace.value = race.id;
  goTo("race");
}

/** The race that she has left by a reload or a call, with her stake in it. */
export const raceUnderWay = shallowRef<RaceSummary>();
async function askForRaces() {
  const mine = learner();
  const { races } = await requestHost("race-list");
  if (mine !== learner()) return;
  notices.setRaces(races.filter(isPendingInvitation));
  raceUnderWay.value = races.find(isUnderWay);
}
export function goOnRacing() {
  joinedRace.value = raceUnderWay.value!.id;
  raceUnderWay.value = undefined;
  isOpen.value = false;
  goTo("race");
}

/** The poster for new learners. */
export const isInviting = ref(false);
/** Opens it with her code, unless nobody wants it any more when that is there. */
async function openInvitation(isWanted: () => boolean) {
  if (!isReferralEntryVisible()) throw new Hitch("邀请活动暂未开放");
  if (!roomState.account) throw new Hitch("登录后就能邀请好友啦");
  if (petLevel() < 2) throw new Hitch("破壳后就能邀请好友啦");
  const mine = learner();
  if (!friends.list.value) await friends.load().catch(noteMistake);
  if (!isWanted()) return;
  if (mine !== learner()) throw new Hitch("小屋账号已切换");
  if (!friends.list.value?.code) throw new Hitch("好友码还没同步，请稍后再试");
  isInviting.value = true;
}

/** Why he can't leave now; empty when he can. */
export const whyStay = () =>
  petLevel() < 2
    ? "我还没有破壳🐣，到2级就能出门啦"
    : isResting()
      ? "Zolu在休息，等醒来再去串门吧"
      : interactionBusyReason();

export function visit(friend: FriendEntry) {
  isOpen.value = false;
  visits.visit(friend);
}

function tick() {
  void visits.tick();
  if (!learner() || !isInRoom()) return;
  // Nobody has asked for these: what fails now comes with the next ones.
  friends.load().catch(noteMistake);
  askForRaces().catch(noteMistake);
}

const nameOf = (code?: string) => friends.list.value?.friends.find((friend) => friend.code === code)?.name;

/** What a guest gives him he takes before her eyes, and says from whom it is. Older presents she has seen. */
let seenUntil: number | undefined;
function takePresents() {
  const { reply, friend } = visits.state;
  // In the yard nobody would read the thanks: they wait until she is in again.
  if (friend || !reply || outing.value !== "home") return;
  // By the server's clock, not by the phone's.
  seenUntil ??= Math.max(0, ...reply.visitors.map(({ gave }) => gave?.at ?? 0));
  const inTurn = reply.visitors.toSorted((one, other) => (one.gave?.at ?? 0) - (other.gave?.at ?? 0));
  for (const { code, gave } of inTurn) {
    const treat = gave && gave.at > seenUntil ? findInteraction(gave.item) : undefined;
    if (!treat) continue;
    seenUntil = gave!.at;
    const who = nameOf(code) ?? "好友";
    const text = "food" in treat.action ? `${who}请我吃${labelOf(treat)}，谢谢！` : `${who}来和我玩啦！`;
    if (isPetFree()) void startAction(treat.action, { text });
    else showHint(text);
    void refreshRoom();
    return;
  }
}

let account: string | undefined;
let isHatched = false;
/** Somebody else has signed in, or he has hatched. */
function lookWhoItIs() {
  const [before, wasHatched] = [account, isHatched];
  [account, isHatched] = [roomState.account, petLevel() > 1];
  if (before !== account) {
    isInviting.value = false;
    notices.reset();
    raceUnderWay.value = undefined;
    visits.reset();
  }
  if (before !== account || wasHatched !== isHatched) tick();
}

/** Begins with the page and ends with it. */
export function startFriends() {
  roomEvents.on("zolu-wallet", lookWhoItIs);
  roomEvents.on("zolu-growth", lookWhoItIs);
  roomEvents.on("zolu-layout", () => setTimeout(visits.syncLayout, givesWayMs));
  roomEvents.on("zolu-room-enter", tick);
  document.addEventListener("visibilitychange", () => !document.hidden && tick());
  watch(outing, (now) => now === "home" && tick());
  watch(route, (now, before) => (now === "room" || before === "shop") && tick());
  setInterval(tick, tickMs);

  watch(() => visits.state.reply, takePresents);
  roomEvents.on("zolu-picture", (news) => {
    if (news.news !== "tap" || news.on !== "guest" || outing.value !== "home") return;
    const name = nameOf(news.code);
    sayForNow(name ? `这是${name}的Zolu` : "这是好友的朋友");
  });
  watch(notices.count, (count) => (waiting.value = count));
  // What he has eaten since he was seen last is known here alone.
  watch(visits.target, (target) => {
    const isSame = target?.code === visitTarget.value?.code;
    visitTarget.value = target ? { ...(isSame && visitTarget.value), ...target } : null;
  });
  showInvite.value = openInvitation;
  watch(visits.company, ({ host, guests, preview }) => {
    applyVisitLayout(host?.room ?? null);
    const { trees } = company.value;
    company.value = { trees, guests, preview, host: host && { ...host, room: visitLayout! } };
  });
  // Whoever comes is seen, and when they have gone, he again.
  const others = () => company.value.host?.code ?? (company.value.guests?.length ? "guests" : "");
  watch([others, picture], ([now], [before]) => {
    if ((now || before) && outing.value === "home") showPlace(now ? "room" : "duck");
  });
  lookWhoItIs();
}
