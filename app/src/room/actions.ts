import refusals from "virtual:pet-lines/refusals";
import { reactive } from "vue";
import { interaction, type VisitTarget } from "./check";
import { roomEvents } from "./events";
import { interactions, labelOf, type Interaction } from "./interactions";
import {
  company,
  isResting,
  moment,
  outing,
  picture,
  say,
  sayForNow,
  showFailure,
  showHint,
  visitTarget,
  waiting,
} from "./page";
import { logActivity, petLevel, roomState, useItem, useItemForFriend } from "./state";
import type { DuckAction } from "./view";
import { playVoice, stopVoice } from "./voice";
import { actionLine, TOUCH_REACTIONS, type ActionName } from "./zolu/lines";

/** What he is busy with. Nothing else is begun meanwhile, but a new touch may follow the last one. */
export const doing = reactive({
  /** The server is being asked whether he may. */
  isPending: false,
  action: undefined as ActionName | undefined,
  /** A friend at home answers. */
  friendActs: false,
  /** Out of the egg, or out of the shell. */
  isTransforming: false,
  /** As soon as she looks on. What would give it away waits. */
  growsSoon: false,
});

/** Why nothing else can be begun now; empty when it can. */
export const interactionBusyReason = () =>
  doing.isPending
    ? refusals.pending
    : doing.isTransforming
      ? refusals.growing
      : doing.action || doing.friendActs
        ? refusals.acting
        : "";
/** Whether he has time for a tap. */
export const isPetFree = (allowDuringNotice = false) =>
  !isResting() &&
  !company.value.preview &&
  !doing.isPending &&
  !doing.isTransforming &&
  outing.value === "home" &&
  (!doing.action || (allowDuringNotice && doing.action === "noticeItem"));

let newest = 0;
type Manner = {
  /** Somebody else's line for him. */
  text?: string;
  voice?: string;
  /** He says nothing aloud: the chat does. */
  silent?: boolean;
};
/** He does it, says his line, and is asked by nobody else until he has finished. */
export async function startAction(action: DuckAction, { text, voice, silent = false }: Manner = {}) {
  const mine = ++newest;
  doing.action = action.name;
  const name = "food" in action ? action.food : action.name;
  const clip = voice ?? (name === "smile" ? "wave" : name);
  const isHeard = !silent && !!playVoice(clip);
  say(text ?? actionLine(name, isHeard) ?? waiting);
  const how = await (picture.value?.perform(action) ?? "interrupted");
  if (mine !== newest) return how;
  endAction();
  // What he was only asked to play is no touch.
  if (how === "done" && TOUCH_REACTIONS.has(action.name) && !text) logActivity("touch", action.name);
  return how;
}
function endAction() {
  newest++;
  doing.action = undefined;
  say(waiting);
}
/** What he only did because she touched him ends when she turns to something else. */
export function cancelTouchReaction() {
  stopVoice();
  if (doing.action && (TOUCH_REACTIONS.has(doing.action) || doing.action === "noticeItem")) endAction();
}

export async function friendDoes(action: DuckAction) {
  doing.friendActs = true;
  await picture.value?.perform({ ...action, by: "host" });
  doing.friendActs = false;
}

const checked = (wished: Interaction) => interaction(wished, moment(interactionBusyReason()));

/**
 * Pays for it, and then he does it, or the friend whose room this is; nothing is paid for what doesn't happen. `begins` is
 * called when it has come to that. `confirmed`: the chat asks, for free goes alone.
 */
export async function runInteraction(wished: Interaction, begins = () => {}, confirmed = false) {
  const { id, action } = wished;
  const { stock, price = 0, reason, needsCoins } = checked(wished);
  if (needsCoins) return roomEvents.emit("zolu-coin-prompt", price);
  if (reason) return showHint(reason);
  if (confirmed && stock <= 0) return showHint(refusals.confirmFirst);
  const friend = company.value.host;
  doing.isPending = true;
  try {
    const reply = friend ? await useItemForFriend(friend.code, id, price) : await useItem(id, price);
    if (!reply.used) {
      if (reply.useReason === "INSUFFICIENT_COINS") roomEvents.emit("zolu-coin-prompt", price);
      else showHint(reasons[reply.useReason ?? "ACTION_LOCKED"] ?? refusals.locked);
      return;
    }
    // She may have gone on to somebody else meanwhile.
    if (friend?.code !== company.value.host?.code) return;
    doing.isPending = false;
    begins();
    if (friend) {
      if ("recipient" in reply && reply.recipient)
        visitTarget.value = { ...visitTarget.value, ...(reply.recipient as VisitTarget) };
      const isFood = "food" in action;
      playVoice(isFood ? action.food : action.name, { by: "host" });
      showHint(isFood ? "好友的Zolu收到啦！" : "好友的Zolu来回应啦！");
      await friendDoes(action);
    } else {
      if ("food" in action && roomState.care?.stamina === 100 && !reply.careGains?.stamina)
        showHint(refusals.staminaFull);
      await startAction(action, { silent: confirmed });
    }
  } catch (error) {
    showFailure(error);
  } finally {
    doing.isPending = false;
  }
}
const reasons: Partial<Record<string, string>> = {
  PRICE_CHANGED: refusals.priceChanged,
  OUT_OF_STOCK: refusals.priceChanged,
  ITEM_UNAVAILABLE: refusals.unavailable,
  LOW_STAMINA: refusals.lowStamina,
  EGG_WAIT: refusals.eggWaits,
};

/** For the chat: what he would do at once and for nothing. */
export const availableInteractionNames = () =>
  [...interactions.feed, ...interactions.play]
    .filter((offered) => {
      const { stock, reason } = checked(offered);
      return stock > 0 && !reason;
    })
    .map(labelOf);
export async function performInteractionByName(label: string) {
  const named = [...interactions.feed, ...interactions.play].find((offered) => labelOf(offered) === label);
  if (named) await runInteraction(named, undefined, true);
}

/** While she studies he says something now and then, and moves if he has time. */
export function companionSay(text: string, kind: "start" | "pause" | "resume" | "exit") {
  if (isResting()) return;
  say(text);
  const level = petLevel();
  const voices = {
    start: "studyStart",
    pause: "studyPause",
    resume: "studyResume",
    exit: level < 2 ? "studyKnock" : "studyQuack",
  };
  playVoice(voices[kind]);
  if (!isPetFree() || !picture.value) return;
  const name = level < 2 ? "shellKnock" : kind === "pause" || level < 3 ? "tilt" : "wave";
  void startAction({ name }, { text, silent: true }).then(() => {
    if (!doing.action) sayForNow(text);
  });
}
