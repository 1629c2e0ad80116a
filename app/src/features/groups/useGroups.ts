import { computed, ref } from "vue";
import { trackEvent } from "../../core/analytics";
import { getGroupLadder, listCreatedGroups, listJoinedGroups, listOpenGroups } from "../../core/calls/groups";
import { useLoad } from "../../core/useLoad";
import { changesMade } from "./done";

const modes = {
  square: { label: "小组广场", list: listOpenGroups, empty: "暂无小组" },
  ladder: { label: "排行榜", list: getGroupLadder, empty: "暂无排行" },
  joined: { label: "我加入的", list: listJoinedGroups, empty: "暂无加入的小组" },
  created: { label: "我创建的", list: listCreatedGroups, empty: "暂无创建的小组" },
};
export type GroupMode = keyof typeof modes;
export const isOwnMode = (mode: GroupMode) => mode === "joined" || mode === "created";
export const optionsBeside = (mode: GroupMode) =>
  (isOwnMode(mode) ? (["joined", "created"] as const) : (["square", "ladder"] as const)).map((value) => ({
    value: value as GroupMode,
    label: modes[value].label,
  }));

/** The groups that there are and those that are hers, one list at a time. */
export function useGroups() {
  const mode = ref<GroupMode>("square");
  // The mode stands beside its list, so that a list never appears under another one's name.
  let seen = 0;
  const { reply, state, refusal, load } = useLoad(async () => {
    const of = mode.value;
    seen = changesMade();
    const { list } = await modes[of].list();
    // In the ladder an entry without a group leads to the desk.
    return { of, list: of === "ladder" ? list : list.filter(({ id }) => Number(id) !== 0) };
  });
  const groups = computed(() => (reply.value?.of === mode.value ? reply.value.list : undefined));
  const shownState = computed(() => (groups.value ? state.value : state.value === "error" ? "error" : "loading"));

  async function open() {
    await load();
    trackEvent("feature_ready", "STUDY_GROUP", { result: "groups_loaded" });
  }
  async function turnTo(next: GroupMode) {
    if (next === mode.value) return next === "square" ? load() : undefined;
    mode.value = next;
    reply.value = undefined;
    await open();
  }

  /** Back from a group that she has left, renamed or dissolved. */
  async function refresh() {
    if (reply.value && seen !== changesMade()) await load();
  }

  return {
    mode,
    groups,
    state: shownState,
    refusal,
    empty: computed(() => modes[mode.value].empty),
    open,
    load,
    refresh,
    turnTo,
  };
}
