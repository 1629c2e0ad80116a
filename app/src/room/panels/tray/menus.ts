import { nextTick, ref } from "vue";
import { closesWithBack } from "../../back";
import type { Menu } from "../../check";

export const menus: Record<Menu, { label: string; title?: string }> = {
  feed: { label: "干饭", title: "请好友干饭" },
  play: { label: "逗逗", title: "逗逗好友" },
  wear: { label: "背包" },
  furnish: { label: "家具" },
};

/** One at a time. */
export const openMenu = ref<Menu>();

/** Her focus goes back to the button, unless something else wants it. */
export function closeTray(focuses = true) {
  const closed = openMenu.value;
  openMenu.value = undefined;
  // Where there is little room, the button comes back only now.
  if (focuses && closed)
    void nextTick(() => document.querySelector<HTMLElement>(`[data-menu="${closed}"]`)?.focus({ preventScroll: true }));
}
closesWithBack(() => openMenu.value !== undefined, closeTray);
