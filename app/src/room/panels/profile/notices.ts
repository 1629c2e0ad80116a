import { ref } from "vue";
import { readStored, writeStored } from "../../../platform/storage";
import { roomEvents, type Gains } from "../../events";
import { petLevel, roomState } from "../../state";

const noticeMs = 3500;
/** News of growth and rewards, one line at a time. */
export const growthNotice = ref("");
let missed = "";
let ending: ReturnType<typeof setTimeout> | undefined;
export function showGrowthNotice(text: string) {
  clearTimeout(ending);
  // Behind the film of the first visit nobody reads it.
  missed = document.documentElement.dataset.intro === "playing" ? text : "";
  if (missed) return;
  growthNotice.value = text;
  ending = setTimeout(() => (growthNotice.value = ""), noticeMs);
}

const announced = new Set<string>();
/** Once a day, also when the page is opened again. */
function takeCheckInNotice() {
  const { account, checkInReward } = roomState;
  if (!account || !checkInReward?.received || !checkInReward.day) return "";
  const { day, amount } = checkInReward;
  const key = `velmo.zoluCheckInReward.${encodeURIComponent(account)}`;
  if (announced.has(key + day) || readStored(key) === day) return "";
  announced.add(key + day);
  writeStored(key, day);
  return `打卡奖励到账 金币 +${amount}`;
}

/** What he has just gained; each row is seen for a moment, then the next. */
export const careGain = ref<Gains>();
const rowMs = 2000;
let queue: Gains[] = [];
let showing: ReturnType<typeof setTimeout> | undefined;
function showNext() {
  careGain.value = queue.shift();
  showing = careGain.value && setTimeout(showNext, rowMs);
}
const isGain = (value?: number) => Number.isSafeInteger(value) && value! > 0;

export function startNotices() {
  let account: string | undefined;
  roomEvents.on("zolu-room-enter", () => missed && showGrowthNotice(missed));
  roomEvents.on("zolu-wallet", () => {
    if (account !== roomState.account) {
      account = roomState.account;
      queue = [];
      clearTimeout(showing);
      showNext();
    }
    const { levelReward = 0 } = roomState;
    const news = [levelReward > 0 ? `升到${petLevel()}级啦！金币 +${levelReward}` : "", takeCheckInNotice()].filter(
      Boolean,
    );
    if (news.length) showGrowthNotice(news.join(" · "));
  });
  roomEvents.on("zolu-growth", ({ previous }) => {
    const now = roomState.growth;
    if (!previous || !now || now.level > previous.level || now.points <= previous.points) return;
    showGrowthNotice(`成长值 +${now.points - previous.points}`);
  });
  roomEvents.on("zolu-care", (gains) => {
    if (!gains || !(isGain(gains.stamina) || isGain(gains.mood))) return;
    queue.push(gains);
    if (!showing) showNext();
  });
}
export { isGain };
