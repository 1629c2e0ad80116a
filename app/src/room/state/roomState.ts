import type { GuestRoom, PetCare, PetGrowth, RoomState } from "@velmo/protocol";
import { learnerKey } from "../../core/kept";
import { noteMistake } from "../../core/mistakes";
import { Hitch } from "../../platform/hitch";
import { readStored } from "../../platform/storage";
import { roomEvents, type Gains } from "../events";
import { requestHost } from "../host";

/** What the page knows of her room: the server's record, or a visitor's, or nothing yet. */
export type RoomRecord = Partial<Omit<RoomState, "guest" | "coins" | "owned" | "prices" | "roomName">> & {
  guest?: boolean;
  coins: number | null;
  owned: readonly string[];
  prices: Record<string, number>;
  roomName: string;
};

const firstName = "Zolu的小屋";
/** The page's one copy. It is replaced as a whole, and by nobody but this folder. */
export let roomState: RoomRecord = { coins: null, owned: [], prices: {}, roomName: firstName };

const PET_STORAGE_PREFIX = "velmo.zoluPet.v1";
export const guestNameKey = `${PET_STORAGE_PREFIX}.guestName`;
/** What is kept on the phone for this account begins so. */
export const accountKey = () =>
  roomState.account === undefined ? PET_STORAGE_PREFIX : `${PET_STORAGE_PREFIX}.${roomState.account}`;

/** Above 0 when the first is further on his way. */
export const compareGrowth = (one?: Partial<PetGrowth>, other?: Partial<PetGrowth>) =>
  (one?.level ?? 0) - (other?.level ?? 0) ||
  (one?.ageDays ?? 0) - (other?.ageDays ?? 0) ||
  (one?.points ?? -1) - (other?.points ?? -1);
const isNewer = (one?: PetCare, other?: PetCare) => (one?.revision ?? 0) > (other?.revision ?? 0);

/** Where her phone remembers how old he was when she last saw him. */
export const lastLevelKey = learnerKey("velmo.zoluPet.lastLevel");
const lastLevel = readStored<number>(lastLevelKey) ?? 1;
/** At level 1 he is an egg, at 2 a hatchling, from 3 on grown up. Until the server answers he is as old as last time. */
export const petLevel = () => roomState.growth?.level ?? lastLevel;

const isWhole = (reply: RoomState | GuestRoom): reply is RoomState | GuestRoom =>
  reply?.guest === true ||
  Boolean(reply?.account && Number.isSafeInteger(reply.coins) && Array.isArray(reply.owned) && reply.prices);

/** Takes over what the server answered, but never a growth or care that is older than what is known. */
export function applyRoomReply(reply: RoomState | GuestRoom) {
  if (!isWhole(reply)) throw new Hitch("学习金币暂未同步，请重试");
  const before = roomState;
  const { products = before.products, blindBox = reply.products ? undefined : before.blindBox } = reply;
  if (reply.guest) {
    const roomName = readStored<string>(guestNameKey) ?? firstName;
    roomState = { guest: true, coins: 0, owned: [], prices: {}, roomName, products, blindBox };
    return roomEvents.emit("zolu-wallet");
  }
  const isSame = before.account === reply.account;
  const growth = isSame && compareGrowth(before.growth, reply.growth) > 0 ? before.growth : reply.growth;
  roomState = {
    ...reply,
    products,
    blindBox,
    growth,
    care: isSame && isNewer(before.care, reply.care) ? before.care : reply.care,
    friendReferralEntryVisible:
      reply.friendReferralEntryVisible ?? (isSame ? before.friendReferralEntryVisible : undefined),
  };
  roomEvents.emit("zolu-wallet");
  if (isSame && before.growth && compareGrowth(growth, before.growth) > 0)
    roomEvents.emit("zolu-growth", { previous: before.growth });
}

/** Changes some fields; whoever does so says which event tells of it. */
export function amendRoom(fields: Partial<RoomRecord>) {
  roomState = { ...roomState, ...fields };
}

/** From replies that bring no whole room. */
export function acceptGrowth(account: string, growth?: PetGrowth) {
  if (!growth || account !== roomState.account || !Number.isSafeInteger(growth.points)) return;
  const previous = roomState.growth;
  if (compareGrowth(growth, previous) <= 0) return;
  amendRoom({ growth });
  roomEvents.emit("zolu-growth", { previous });
}
export function acceptCare(account: string | undefined, care?: PetCare, gains?: Gains) {
  if (!account || account !== roomState.account || !care) return;
  const isNew = isNewer(care, roomState.care);
  if (isNew) amendRoom({ care });
  if (isNew || gains) roomEvents.emit("zolu-care", gains);
}

let changes = 0;
/** A room that was asked for before this is out of date when it comes. */
export const roomHasChanged = () => void changes++;

let refreshing: Promise<void> | undefined;
/** Asks for the room as it is now. Never fails: who waits for the room hears "zolu-wallet" or "zolu-wallet-error". */
export const refreshRoom = () => (refreshing ??= askForRoom().finally(() => (refreshing = undefined)));

async function askForRoom() {
  const asked = changes;
  try {
    const reply = await requestHost("room");
    if (asked === changes) applyRoomReply(reply);
    else if (!reply.guest && reply.account === roomState.account && reply.levelReward) {
      // The rest is out of date, but the reward is told only here.
      acceptGrowth(reply.account, reply.growth);
      amendRoom({ levelReward: reply.levelReward });
      roomEvents.emit("zolu-wallet");
    }
  } catch (error) {
    noteMistake(error);
    roomEvents.emit("zolu-wallet-error");
  }
}

/** Whether she may invite new learners for a reward. */
export const isReferralEntryVisible = () => roomState.friendReferralEntryVisible === true;
