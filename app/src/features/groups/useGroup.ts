/*
 * Loads one group together with its books and announcements, and keeps its members as a separate,
 * ranked list. A new reply puts the ranking back to the first one and sorts what came; another
 * ranking sorts the list that already stands. The three removals ask first, then share `done`,
 * which tells how it went and may go back a page.
 */
import type { GroupBook, GroupMember } from "@velmo/protocol";
import { computed, ref, shallowRef, toRaw, watch } from "vue";
import { deleteGroup, getBooksByIds, getGroupDetail, listGroupPosts, removeGroupUser } from "../../core/calls/groups";
import { noteMistake } from "../../core/mistakes";
import { useBusy } from "../../core/useBusy";
import { useLoad } from "../../core/useLoad";
import { confirmDialog } from "../../platform/dialogs";
import { getCurrentPage, navigateBack } from "../../platform/pages/stack";
import { confirmExit } from "../../ui/exitGuard";
import { tellDone } from "./done";

/**
 * `rankings[ranking.value]` looks an entry up by its place, so `value` has to equal the index.
 */
export const rankings = [
  { value: 0, label: "学习", idle: "今天还没学新词", of: (one: GroupMember) => one.todayStudyCount },
  { value: 1, label: "复习", idle: "今天还没复习", of: (one: GroupMember) => one.todayReviewCount },
  {
    value: 2,
    label: "全部",
    idle: "今天还没学习",
    of: (one: GroupMember) => one.todayStudyCount + one.todayReviewCount,
  },
];
const everLearned = { idle: "还没学过单词", of: (one: GroupMember) => one.totalStudyCount };

export function useGroup(groupId: number) {
  const showsAll = ref(false);
  const ranking = ref(0);
  const { reply, state, refusal, load } = useLoad(async () => {
    // Read before the first wait, so that the reply says which list it holds even if `showsAll`
    // turns meanwhile.
    const all = showsAll.value;
    // They stand above the members, who would move when they came later. Only members may read them.
    const posted = listGroupPosts({ groupId, kind: "announcement" }).catch(noteMistake);
    const detail = await getGroupDetail({ groupId, showAll: all ? 1 : 2 });
    const { bookIds } = detail.group;
    const books: GroupBook[] = bookIds ? (await getBooksByIds({ bookIds })).list : [];
    // The posts were asked for before the detail and are awaited last, so the calls run side by
    // side.
    return { ...detail, all, books, posts: await posted };
  });

  /** Who is even with another stays where she stood, so that nobody jumps about. */
  const members = shallowRef<readonly GroupMember[]>([]);
  // Follows the reply's own `all`, not the switch, so that the score fits the list that came.
  const order = computed(() => (reply.value?.all ? everLearned : rankings[ranking.value]!));
  function rank(from: readonly GroupMember[]) {
    const { of: score } = order.value;
    // Highest first, in a new array. Scores 3, 5, 3 become 5, 3, 3, with the two threes in their
    // old order.
    members.value = from.toSorted((a, b) => score(b) - score(a));
  }
  watch(reply, (detail) => {
    // Put back before `rank` runs, because that reads `order`.
    ranking.value = 0;
    // Nobody is changed in place, and thousands are sorted sooner as they came.
    rank(toRaw(detail)?.users ?? []);
  });
  watch(ranking, () => rank(members.value));

  async function turnTo(all: boolean) {
    if (all === showsAll.value) return;
    showsAll.value = all;
    reply.value = undefined;
    await load();
  }

  /** Then the page goes, unless she has left it herself meanwhile. */
  async function done(changing: Promise<number>, right: string, wrong: string) {
    // Taken before the wait, as there is nothing to compare with afterwards. The change itself is
    // already under way.
    const here = getCurrentPage();
    if (tellDone(await changing, right, wrong) && here === getCurrentPage()) navigateBack();
  }
  const { busily } = useBusy();
  const dissolve = () =>
    busily(async () => {
      if (!(await confirmDialog({ title: "提示", text: "确定要删除小组吗?", danger: true }))) return;
      await done(deleteGroup({ groupId }), "删除小组成功", "删除小组失败");
    });
  const leave = () =>
    busily(async () => {
      if (!(await confirmExit("group"))) return;
      await done(removeGroupUser({ groupId }), "退出小组成功", "退出小组失败");
    });
  const takeOut = ({ userNo, userName }: GroupMember) =>
    busily(async () => {
      if (!(await confirmDialog({ title: "提示", text: `${userName}\n确定要将该成员移出小组吗?`, danger: true })))
        return;
      // With a `userNo` this takes out that member; `leave` uses the same call without one.
      await done(removeGroupUser({ groupId, userNo }), "移出小组成功", "移出小组失败");
    });

  return { detail: reply, state, refusal, load, members, ranking, order, showsAll, turnTo, dissolve, leave, takeOut };
}
