import type { PopInfo } from "@velmo/protocol";
import { ref, shallowRef, watch } from "vue";
import { getNotice } from "../../core/calls/accounts";
import { hasNewCard } from "../../core/calls/cards";
import { learnerKey } from "../../core/kept";
import { links } from "../../core/links";
import { readStored, writeStored } from "../../platform/storage";
import { onHide } from "../../platform/pages/hooks";
import { canOpen, navigateTo } from "../../platform/pages/stack";
import { HomePopupArbiter } from "./HomePopupArbiter";
import { onVisit } from "./useHome";

const arbiter = new HomePopupArbiter();

/** A learner sees the same picture once a day. */
const seenToday = (picture: string) => `${new Date().toDateString()} ${picture}`;

async function loadPopInfo() {
  const reply = await getNotice();
  if (reply.type === 2) return undefined;
  if (!reply.adImgUrl || readStored(learnerKey("notice")) === seenToday(reply.adImgUrl))
    return (await hasNewCard({})) ? "card" : undefined;
  const picture = new Image();
  picture.src = reply.adImgUrl;
  await picture.decode();
  return reply;
}

/** The picture that the server wants every learner to see, or else a card that she has won. `isBusy`: she has opened something herself. */
export function useNotice(isLoading: () => boolean, isBusy: () => boolean) {
  const notice = shallowRef<PopInfo>();
  const open = ref(false);
  const cardOpen = ref(false);
  let waiting: "notice" | "card" | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;
  let visit = 0;

  onVisit(async () => {
    arbiter.beginVisit();
    waiting = undefined;
    clearInterval(timer);
    timer = setInterval(scheduleHomePopups, 500);
    const mine = ++visit;
    // Nobody misses a notice that doesn't come, or whose picture doesn't.
    const reply = await loadPopInfo().catch(() => undefined);
    if (mine !== visit) return;
    notice.value = reply === "card" ? undefined : reply;
    waiting = reply && (reply === "card" ? "card" : "notice");
  });
  onHide(() => {
    visit++;
    clearInterval(timer);
    open.value = cardOpen.value = false;
    arbiter.setActive(false);
  });

  function scheduleHomePopups() {
    if (!waiting || isLoading() || !arbiter.acquire(waiting)) return;
    arbiter.displayed(waiting);
    if (waiting === "card") {
      cardOpen.value = true;
      hasNewCard({ seen: true }).catch(() => undefined); // then she hears of it once more
    } else {
      open.value = true;
      writeStored(learnerKey("notice"), seenToday(notice.value!.adImgUrl));
    }
    waiting = undefined;
  }
  watch(open, (isOpen) => isOpen || arbiter.release("notice"), { flush: "sync" });
  watch(cardOpen, (isOpen) => isOpen || arbiter.release("card"), { flush: "sync" });
  watch(
    isBusy,
    (busy) => {
      arbiter.setBlocked(busy);
      if (busy) open.value = cardOpen.value = false;
      else arbiter.defer();
    },
    { flush: "sync" },
  );

  async function openPopTarget() {
    open.value = false;
    const { type, adRedirectUrl = "" } = notice.value ?? {};
    if ((type === 3 || type === 4) && canOpen(adRedirectUrl)) await navigateTo(adRedirectUrl);
  }
  async function openNewCard() {
    cardOpen.value = false;
    await navigateTo(links.cards({ legacy: 1 }));
  }
  return { notice, open, openPopTarget, cardOpen, openNewCard };
}
