import lines from "virtual:pet-lines/bedtime";
import { computed, ref } from "vue";
import { readStored, writeStored } from "../../../platform/storage";
import { bedtimeClock, bedtimeDue, lampButton, outOfBed, toBed, type BedtimeRecord } from "../../bedtime";
import type { RoomView } from "../../view";

/** On his way to bed the light is off already. */
export type BedtimeState = "awake" | "walking" | "asleep" | "waking";
type House = {
  view: Pick<RoomView, "perform">;
  level(): number;
  /** The learner's own key in the phone's store. */
  accountKey(): string;
  /** Whether the room is in front: nobody falls asleep behind the shop. */
  isActive(): boolean;
  /** He is doing something else. */
  isBusy(): boolean;
  /** Above his head. */
  say(text: string): void;
  hint(text: string): void;
  closeMenus(): void;
  lampClicks(): void;
  /** He lies there, and says good night. */
  settled(): void;
  woken(atNight: boolean): void;
  now?(): Date;
};

/** His bed, his lamp, and what this phone remembers of last night. */
export function createNight({ now = () => new Date(), ...house }: House) {
  const state = ref<BedtimeState>("awake");
  /** The lamp's button asks what time it is each time somebody looks at it anew. */
  const looks = ref(0);
  let key = "";
  let record: BedtimeRecord = {};

  function keep(changed: BedtimeRecord) {
    record = changed;
    writeStored(key, record);
  }

  async function goToBed() {
    house.closeMenus();
    house.lampClicks();
    house.say(lines.lightsOff[0]!);
    keep(toBed(record, now()));
    state.value = "walking";
    if ((await house.view.perform({ name: "sleep" })) === "done") {
      state.value = "asleep";
      house.settled();
    } else if (state.value === "walking") {
      // She turned the light on again before he was there.
      house.lampClicks();
      keep({ ...record, night: null });
      state.value = "awake";
      house.say(lines.lightsOn[0]!);
    }
  }
  async function wakeUp() {
    const { night } = bedtimeClock(now());
    house.closeMenus();
    keep(outOfBed(record, now()));
    house.say((night ? lines.upAtNight : lines.upInTheMorning)[0]!);
    state.value = "waking";
    await house.view.perform({ name: "wake" });
    if (state.value !== "waking") return;
    state.value = "awake";
    house.woken(night);
  }
  /** He stands there at once, whatever he was doing. */
  function rise() {
    if (state.value === "awake") return;
    state.value = "awake";
    void house.view.perform({ name: "wake" });
  }

  /** What the clock and the record ask for. Call it when the room opens, is looked at again, and now and then. */
  function sync() {
    looks.value++;
    const name = `${house.accountKey()}.bedtime`;
    if (name !== key) {
      rise();
      key = name;
      const stored = readStored<BedtimeRecord>(key);
      record = typeof stored === "object" ? stored : {};
    }
    if (!house.isActive()) return;
    if (house.level() < 2) return rise();
    const due = bedtimeDue(record, now(), state.value !== "awake");
    if (due === "up") {
      keep({ ...record, night: null });
      if (state.value === "asleep") {
        rise();
        house.say("Zolu在等你");
      }
    } else if (house.isBusy() || state.value === "waking" || state.value === "walking") return;
    else if (due === "wake") void wakeUp();
    else if (due === "asleep") {
      state.value = "asleep";
      house.say(lines.asleep[0]!);
      void house.view.perform({ name: "sleep", atOnce: true });
    }
  }

  async function pressLamp() {
    if (house.level() < 2 || !house.isActive()) return;
    if (state.value === "waking") return house.hint(lines.waking[0]!);
    if (state.value === "walking") {
      // In the middle of a jump into bed nobody can turn round.
      const turnsRound = await house.view.perform({ name: "tilt" });
      if (turnsRound === "interrupted" && isGoing()) house.hint(lines.climbing[0]!);
      return;
    }
    if (state.value === "awake" && lampButton(now(), false).isTooEarly) return house.hint(lines.tooEarly[0]!);
    if (house.isBusy()) return house.hint(lines.busy[0]!);
    if (state.value === "awake") return goToBed();
    house.lampClicks();
    return wakeUp();
  }
  const isGoing = () => state.value === "walking";

  const lamp = computed(() => {
    void looks.value;
    const isOff = state.value === "walking" || state.value === "asleep";
    const { label, isTooEarly } = lampButton(now(), isOff);
    return {
      label,
      isOff,
      isDisabled: isTooEarly || state.value === "waking",
      title: isTooEarly ? "晚上 8 点后可以睡觉" : label,
    };
  });
  return { state, lamp, sync, pressLamp, rests: computed(() => state.value !== "awake") };
}
