/*
 * Decides what the home shows unasked and when. A visit fetches the wish offer and the notice or
 * card side by side and puts them aside; a timer then offers them to the arbiter until it grants a
 * turn. Closing a popup gives the turn back through the watchers below. `visit` goes up on coming
 * and on leaving, so that whatever was awaited meanwhile can tell that its time has passed.
 */
import type { PopInfo } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { ref, shallowRef, watch } from "vue";
import { cancelWishClaim, claimWish, getNotice, getWishState } from "../../core/calls/accounts";
import { hasNewCard } from "../../core/calls/cards";
import { learnerKey } from "../../core/kept";
import { links } from "../../core/links";
import { noteMistake } from "../../core/mistakes";
import { accountNumber } from "../../core/session";
import { confirmDialog, dismissDialogs } from "../../platform/dialogs";
import { readStored, writeStored } from "../../platform/storage";
import { onHide } from "../../platform/pages/hooks";
import { canOpen, navigateTo } from "../../platform/pages/stack";
import { HomePopupArbiter } from "./HomePopupArbiter";
import { openWishPool } from "./openWishPool";
import { onVisit } from "./useHome";

/**
 * One for the whole module, so the rest between two popups outlasts the component.
 */
const arbiter = new HomePopupArbiter();

/** A learner sees the same picture once a day. */
const seenToday = (picture: string) => `${new Date().toDateString()} ${picture}`;

async function loadPopInfo() {
  const reply = await getNotice();
  if (reply.type === 2) return undefined;
  // A card gets its chance when there is no picture, or when today's has been seen.
  if (!reply.adImgUrl || readStored(learnerKey("notice")) === seenToday(reply.adImgUrl))
    return (await hasNewCard({})) ? "card" : undefined;
  const picture = new Image();
  picture.src = reply.adImgUrl;
  // Waits until the picture can be drawn. A broken one rejects, and then there is no notice.
  await picture.decode();
  return reply;
}

type WishOffer = { month: string; requestId: string };
/** The last change of a claim: the next visit asks only once the server has it. */
let wishTask: Promise<unknown> = Promise.resolve();
async function loadWishOffer(): Promise<WishOffer | undefined> {
  // Claims and cancellations catch their own failures before they are put here, so a failed one
  // doesn't stop the next offer.
  await wishTask;
  const requestId = newRequestId("wish state");
  const { month } = await getWishState({ requestId });
  return month ? { month, requestId } : undefined;
}

/**
 * What the home says unasked: once a month the question what she wishes for; else the picture that the server wants
 * every learner to see, or a card that she has won. `isBusy`: she has opened something herself.
 */
export function useNotice(isLoading: () => boolean, isBusy: () => boolean) {
  const notice = shallowRef<PopInfo>();
  const open = ref(false);
  const cardOpen = ref(false);
  let waiting: "notice" | "card" | undefined;
  let wishOffer: WishOffer | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;
  let visit = 0;

  onVisit(async () => {
    arbiter.beginVisit();
    waiting = wishOffer = undefined;
    clearInterval(timer);
    // The end of a rest announces itself to nobody, so the turn is asked for twice a second.
    timer = setInterval(scheduleHomePopups, 500);
    const mine = ++visit;
    // Nobody misses a notice that doesn't come, or whose picture doesn't.
    const [offer, reply] = await Promise.all([loadWishOffer().catch(noteMistake), loadPopInfo().catch(noteMistake)]);
    // The home was left, or visited anew, while these were on their way.
    if (mine !== visit) return;
    wishOffer = offer;
    notice.value = reply === "card" ? undefined : reply;
    waiting = reply && (reply === "card" ? "card" : "notice");
  });
  onHide(() => {
    visit++;
    clearInterval(timer);
    open.value = cardOpen.value = false;
    if (asksForWish) dismissDialogs();
    arbiter.setActive(false);
  });

  let asksForWish = false;
  async function askForWish(offer: WishOffer) {
    const mine = visit;
    const learner = accountNumber();
    const cancel = () => (wishTask = cancelWishClaim(offer).catch(noteMistake));
    // A claim that failed here may still have reached the server, so it is taken back.
    const claim = claimWish(offer).catch(cancel);
    wishTask = claim;
    const isOurs = (await claim) === true;
    // The claim took time: she may have left, changed the account or opened something herself.
    const hasGone = mine !== visit || learner !== accountNumber() || isBusy();
    if (!isOurs || hasGone) {
      if (isOurs) void cancel();
      // Nothing was seen, so the turn goes back without a rest, and a notice may come in the same
      // visit.
      return arbiter.abandon("wish");
    }
    arbiter.displayed("wish");
    asksForWish = true;
    const goes = await confirmDialog({
      title: "许愿池🧚‍♀️",
      text: "你希望Velmo单词增加什么功能？有哪些地方可以更好用？",
      confirm: "写下心愿",
      cancel: "本月跳过",
    });
    asksForWish = false;
    arbiter.release("wish");
    if (mine !== visit) void cancel(); // the home went, and took the question along
    if (goes) await openWishPool();
  }

  function scheduleHomePopups() {
    if (isLoading()) return;
    if (wishOffer && arbiter.acquire("wish")) {
      const offer = wishOffer;
      // Cleared before the claim starts, or a later tick could offer it again.
      wishOffer = undefined;
      void askForWish(offer);
      return;
    }
    // Acquiring comes last in the test, because it takes the turn when it succeeds.
    if (!waiting || !arbiter.acquire(waiting)) return;
    arbiter.displayed(waiting);
    if (waiting === "card") {
      cardOpen.value = true;
      hasNewCard({ seen: true }).catch(noteMistake); // then she hears of it once more
    } else {
      open.value = true;
      // Remembered once it opens, not when it loads: a notice that never got its turn can come
      // again today.
      writeStored(learnerKey("notice"), seenToday(notice.value!.adImgUrl));
    }
    waiting = undefined;
  }
  // Every way of closing ends here, so the places that close a popup needn't release it. Being
  // sync, it has run before the next statement.
  watch(open, (isOpen) => isOpen || arbiter.release("notice"), { flush: "sync" });
  watch(cardOpen, (isOpen) => isOpen || arbiter.release("card"), { flush: "sync" });
  watch(
    isBusy,
    (busy) => {
      arbiter.setBlocked(busy);
      // Closing what was open starts the rest now; when she is finished, `defer` counts it anew
      // from there.
      if (busy) open.value = cardOpen.value = false;
      else arbiter.defer();
    },
    { flush: "sync" },
  );

  async function openPopTarget() {
    open.value = false;
    const { type, adRedirectUrl = "" } = notice.value ?? {};
    // Types other than 3 and 4 just close.
    if ((type === 3 || type === 4) && canOpen(adRedirectUrl)) await navigateTo(adRedirectUrl);
  }
  async function openNewCard() {
    cardOpen.value = false;
    await navigateTo(links.cards({ legacy: 1 }));
  }
  return { notice, open, openPopTarget, cardOpen, openNewCard };
}
