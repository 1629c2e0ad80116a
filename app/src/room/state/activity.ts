import type { ActivityKind, Body } from "@velmo/protocol";
import { saysRefusal } from "@velmo/rules";
import { noteMistake } from "../../core/mistakes";
import { readStored, removeStored, storedKeys, writeStored } from "../../platform/storage";
import { roomEvents } from "../events";
import { requestHost, HostError, nextRequestId } from "../host";
import { acceptCare, acceptGrowth, roomState } from "./roomState";

/** Something that she did with him. Growth, diary and medals come of it, so it is kept until the server has it. */
export type ActivityEvent = Body<"/kq/seed/zolu/activity">;

const beginning = (account: string) => `velmo.zoluActivity.v1.${encodeURIComponent(account)}:`;
const keyOf = ({ account, eventId }: ActivityEvent) => beginning(account) + eventId;

/** By the name under which each is stored, in the order in which they are sent. */
const pendingActivities = new Map<string, ActivityEvent>();
/** Done before anybody knew whose room it is. */
let early: Omit<ActivityEvent, "account">[] = [];
let loadedFor: string | undefined;

/** It is kept at once. The server hears of it after `restMs`, so that she sees it first. */
export function logActivity(kind: ActivityKind, item: string, restMs = 0) {
  if (roomState.guest) return;
  early.push({ eventId: `pet-${nextRequestId()}`, occurredMs: Date.now(), kind, item });
  if (roomState.account) storeEarly(roomState.account, restMs);
}

function storeEarly(account: string, restMs = 0) {
  for (const event of early.splice(0)) {
    const whole = { ...event, account };
    pendingActivities.set(keyOf(whole), whole);
    writeStored(keyOf(whole), whole);
  }
  if (restMs) setTimeout(flushActivities, restMs);
  else void flushActivities();
}

/** What an earlier visit couldn't send. */
function loadStored(account: string) {
  const found: ActivityEvent[] = [];
  for (const key of storedKeys(beginning(account))) {
    const event = readStored<ActivityEvent>(key);
    if (event?.account === account && event.eventId && keyOf(event) === key) found.push(event);
    else removeStored(key); // nobody could ever send it
  }
  for (const event of found.sort((one, other) => one.occurredMs - other.occurredMs))
    pendingActivities.set(keyOf(event), event);
}

roomEvents.on("zolu-wallet", () => {
  const { account, guest } = roomState;
  if (guest) early = [];
  if (!account) return;
  if (account !== loadedFor) loadStored((loadedFor = account));
  storeEarly(account);
});

let isFlushing = false;
let retry: ReturnType<typeof setTimeout> | undefined;
let activityRetryCount = 0;

/** Sends them one after the other. A lost network is tried again, later each time; what the server refuses is dropped. */
export async function flushActivities() {
  if (isFlushing || retry || !roomState.account) return;
  isFlushing = true;
  try {
    for (const [key, event] of pendingActivities) {
      if (event.account !== roomState.account) continue;
      await send(event);
      pendingActivities.delete(key);
      removeStored(key);
    }
  } catch (error) {
    noteMistake(error);
    retry = setTimeout(tryAgain, Math.min(60_000, 1000 * 2 ** Math.min(activityRetryCount++, 6)));
  } finally {
    isFlushing = false;
  }
}
function tryAgain() {
  clearTimeout(retry);
  retry = undefined;
  void flushActivities();
}
addEventListener("online", tryAgain);

async function send(event: ActivityEvent) {
  const reply = await requestHost("activity", event).catch((error: unknown) => {
    // Whoever has signed in meanwhile can't speak for her; she will.
    const isForGood = error instanceof HostError && error.isRefusal && !saysRefusal(error.message, "accountChanged");
    if (isForGood) return undefined;
    throw error;
  });
  if (!reply) return;
  if (reply.eventId !== event.eventId) throw new Error("Missing activity acknowledgment");
  activityRetryCount = 0;
  acceptGrowth(event.account, reply.growth);
  const isFirstOutfit = (reply.outfitMood ?? 0) > 0;
  const gains = isFirstOutfit
    ? { ...reply.careGains, mood: reply.outfitMood, firstOutfit: true as const }
    : reply.careGains;
  acceptCare(event.account, reply.care, gains);
  roomEvents.emit("zolu-medals-refresh");
}
