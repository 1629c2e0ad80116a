import { h, type Component } from "vue";
import feed from "../../../../art/pet/tools/feed.svg?raw";
import furnish from "../../../../art/pet/tools/furnish.svg?raw";
import play from "../../../../art/pet/tools/play.svg?raw";
import wear from "../../../../art/pet/tools/wear.svg?raw";
import type { Menu } from "../../check";
import { later } from "../../later";
import type { Panel } from "../../places";
import { closeTray, openMenu } from "./menus";
import MenuTool from "./MenuTool.vue";

const InteractionTray = later(
  () => import("./InteractionTray.vue"),
  () => closeTray(),
);
const tool =
  (menu: Menu, picture: string): Component =>
  () =>
    h(MenuTool, { menu, picture });

export const tray: Panel = {
  feed: tool("feed", feed),
  play: tool("play", play),
  wear: tool("wear", wear),
  furnish: tool("furnish", furnish),
  tray: () => openMenu.value && h(InteractionTray, { menu: openMenu.value, key: openMenu.value }),
};
