import type { BlindBoxOffer, Body, DrawReply, PetActions, RoomState, ShopProduct } from "@velmo/protocol";
import { saysRefusal } from "@velmo/rules";
import { Hitch } from "../../platform/hitch";
import { session, writeStored } from "../../platform/storage";
import { roomEvents } from "../events";
import { requestHost, nextRequestId } from "../host";
import { acceptCare, amendRoom, applyRoomReply, guestNameKey, roomHasChanged, roomState } from "./roomState";

/** Actions that answer with the room as it is after them. */
type Change = "purchase" | "draw" | "use" | "social-use" | "rename";
const switched = () => new Hitch("小屋账号已切换");

let last: Promise<unknown> = Promise.resolve();
/** One change after the other, in the order of her taps. A failed one doesn't hold up the next. */
export function requestRoomChange<Action extends Change>(
  action: Action,
  body: PetActions[Action]["body"],
): Promise<PetActions[Action]["value"]> {
  const mine = last.then(() => change(action, body));
  last = mine.catch(() => undefined);
  return mine;
}

async function change<Action extends Change>(action: Action, body: PetActions[Action]["body"]) {
  const account = "account" in body ? body.account : undefined;
  if (account !== undefined && account !== roomState.account) throw switched();
  const reply = (await requestHost<Change>(action, body)) as PetActions[Action]["value"] & RoomState;
  if (account !== undefined && (account !== roomState.account || account !== reply.account)) throw switched();
  roomHasChanged();
  applyRoomReply(reply);
  return reply;
}

const requestIds = new Map<string, string>();
/** After a lost answer the same wish has the same number again, and is paid once. */
export async function requestWithStableId<Action extends Exclude<Change, "rename" | "draw">>(
  action: Action,
  wish: Omit<PetActions[Action]["body"], "requestId">,
) {
  const key = JSON.stringify([roomState.account, action, wish]);
  const requestId = requestIds.get(key) ?? nextRequestId();
  requestIds.set(key, requestId);
  const reply = await requestRoomChange(action, { ...wish, requestId } as PetActions[Action]["body"]);
  requestIds.delete(key);
  return reply;
}

const account = () => roomState.account ?? "";

/** `used` tells whether it came to that, `useReason` why not; then nothing was paid. */
export async function useItem(item: string, expectedPrice: number) {
  const mine = account();
  const reply = await requestWithStableId("use", { item, expectedPrice, account: mine });
  if (reply.used && reply.careGains) acceptCare(mine, reply.care, reply.careGains);
  return reply;
}
export const useItemForFriend = (code: string, item: string, expectedPrice: number) =>
  requestWithStableId("social-use", { code, item, expectedPrice, account: account() });
export const purchaseItem = ({ id, price }: Pick<ShopProduct, "id" | "price">, quantity = 1) =>
  requestWithStableId("purchase", { item: id, expectedPrice: price, quantity, account: account() });

export async function renameRoom(name: string) {
  if (!roomState.guest) return void (await requestRoomChange("rename", { name }));
  writeStored(guestNameKey, name);
  amendRoom({ roomName: name });
  roomEvents.emit("zolu-wallet");
}

/** A blind box whose answer hasn't come: she may have paid already, so the next tap asks for that box again. */
export type PendingDraw = Body<"/kq/seed/zolu/draw">;
const drawKey = () => `velmo.zoluPet.pendingDraw.${account()}`;
const draws = new Map<string, PendingDraw>();

export function loadPendingDraw(): PendingDraw | undefined {
  if (!roomState.account) return undefined;
  const kept = draws.get(roomState.account) ?? session.read<PendingDraw>(drawKey());
  return kept?.account === roomState.account && kept.requestId ? kept : undefined;
}

/** The server has said no for good: nothing was paid. */
const isFinal = ({ message }: Error) =>
  message === switched().message ||
  saysRefusal(
    message,
    "boxChanged",
    "boxesOpened",
    "boxEmpty",
    "boxLevel",
    "coinsMissing",
    "accountChanged",
    "wrongRequest",
  );

export async function drawBlindBox({ price, hiddenBasisPoints, poolSize }: BlindBoxOffer): Promise<DrawReply> {
  const draw = loadPendingDraw() ?? {
    account: account(),
    requestId: nextRequestId(),
    expectedPrice: price,
    expectedHiddenOdds: hiddenBasisPoints,
    expectedPoolSize: poolSize,
  };
  const key = drawKey();
  const forget = () => {
    draws.delete(draw.account);
    session.write(key);
  };
  draws.set(draw.account, draw);
  session.write(key, draw);
  try {
    const reply = await requestRoomChange("draw", draw);
    forget();
    return reply;
  } catch (error) {
    if (isFinal(error as Error)) forget();
    throw error;
  }
}
