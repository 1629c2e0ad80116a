import type { FriendEntry, RaceSummary } from "@velmo/protocol";
import { computed, ref, shallowRef } from "vue";
import { sentenceOf } from "../../../core/mistakes";

/** What others ask of her: to be friends, or to race. */
export type Notice = { key: string } & ({ friend: FriendEntry } | { race: RaceSummary });

/** They are shown one at a time. What she has put aside comes no more, until it is gone and somebody asks anew. */
export function createNotices(answerYes: (notice: Notice) => Promise<unknown>) {
  const friends = shallowRef<FriendEntry[]>([]);
  const races = shallowRef<RaceSummary[]>([]);
  const aside = ref(new Set<string>());
  const chosen = ref("");
  const status = ref("");
  const isBusy = ref(false);
  /** Counts up when another learner's lists come: what was asked for the last one ends in silence. */
  let turn = 0;

  const all = computed<Notice[]>(() => [
    ...friends.value.map((friend) => ({ key: `friend:${friend.code}`, friend })),
    ...races.value.map((race) => ({ key: `race:${race.id}`, race })),
  ]);
  const open = computed(() => all.value.filter(({ key }) => !aside.value.has(key)));
  const current = computed(() => open.value.find(({ key }) => key === chosen.value) ?? open.value[0]);

  function choose(notice?: Notice) {
    if (notice?.key === chosen.value) return;
    chosen.value = notice?.key ?? "";
    if (!isBusy.value) status.value = "";
  }
  function refresh() {
    const keys = new Set(all.value.map(({ key }) => key));
    aside.value = new Set([...aside.value].filter((key) => keys.has(key)));
    choose(current.value);
  }
  function later(key = current.value?.key) {
    if (key) aside.value.add(key);
    choose(current.value);
  }

  async function accept() {
    const notice = current.value;
    if (!notice || isBusy.value) return;
    const mine = turn;
    isBusy.value = true;
    status.value = "正在处理…";
    try {
      await answerYes(notice);
      if (mine !== turn) return;
      status.value = "";
      later(notice.key);
    } catch (error) {
      if (mine === turn && current.value?.key === notice.key)
        status.value = sentenceOf(error, "暂时处理不了，请再试一次");
    } finally {
      if (mine === turn) isBusy.value = false;
    }
  }

  return {
    current,
    status,
    isBusy,
    /** Those put aside too: the friends button marks them. */
    count: computed(() => all.value.length),
    races: computed(() => races.value.length),
    others: computed(() => open.value.length - 1),
    setFriends(list: FriendEntry[]) {
      friends.value = list.filter(({ state }) => state === "incoming");
      refresh();
    },
    setRaces(list: RaceSummary[]) {
      races.value = list;
      refresh();
    },
    accept,
    later: () => !isBusy.value && later(),
    next() {
      const place = open.value.findIndex(({ key }) => key === current.value?.key);
      choose(open.value[(place + 1) % open.value.length]);
    },
    /** For another learner. */
    reset() {
      turn++;
      friends.value = [];
      races.value = [];
      aside.value = new Set();
      isBusy.value = false;
      choose();
      status.value = "";
    },
  };
}
