import type { PopInfo } from "@velmo/protocol";
import { ref, shallowRef, watch } from "vue";
import { getNotice } from "../../core/calls/accounts";
import { learnerKey } from "../../core/kept";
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
  if (!reply.adImgUrl || reply.type === 2) return undefined;
  if (readStored(learnerKey("notice")) === seenToday(reply.adImgUrl)) return undefined;
  const picture = new Image();
  picture.src = reply.adImgUrl;
  await picture.decode();
  return reply;
}

/** The picture that the server wants every learner to see once a visit. `isBusy`: she has opened something herself. */
export function useNotice(isLoading: () => boolean, isBusy: () => boolean) {
  const notice = shallowRef<PopInfo>();
  const open = ref(false);
  let waiting = false;
  let timer: ReturnType<typeof setInterval> | undefined;
  let visit = 0;

  onVisit(async () => {
    arbiter.beginVisit();
    waiting = false;
    clearInterval(timer);
    timer = setInterval(scheduleHomePopups, 500);
    const mine = ++visit;
    // Nobody misses a notice that doesn't come, or whose picture doesn't.
    const reply = await loadPopInfo().catch(() => undefined);
    if (mine !== visit) return;
    notice.value = reply;
    waiting = reply !== undefined;
  });
  onHide(() => {
    visit++;
    clearInterval(timer);
    open.value = false;
    arbiter.setActive(false);
  });

  function scheduleHomePopups() {
    if (!waiting || isLoading() || !arbiter.acquire("notice")) return;
    waiting = false;
    open.value = true;
    writeStored(learnerKey("notice"), seenToday(notice.value!.adImgUrl));
    arbiter.displayed("notice");
  }
  watch(open, (isOpen) => isOpen || arbiter.release("notice"), { flush: "sync" });
  watch(
    isBusy,
    (busy) => {
      arbiter.setBlocked(busy);
      if (busy) open.value = false;
      else arbiter.defer();
    },
    { flush: "sync" },
  );

  async function openPopTarget() {
    open.value = false;
    const { type, adRedirectUrl = "" } = notice.value ?? {};
    if ((type === 3 || type === 4) && canOpen(adRedirectUrl)) await navigateTo(adRedirectUrl);
  }
  return { notice, open, openPopTarget };
}
