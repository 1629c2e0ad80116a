import { h, type Component } from "vue";
import { atOnce, later } from "../../later";
import { chatAvailable } from "../../page";
import type { Panel } from "../../places";

const TalkTool = atOnce(() => import("./TalkTool.vue"));

/** All of it comes when one may talk with him; until then there is nothing to see. */
const whenOpen =
  (part: Component): Component =>
  () =>
    chatAvailable.value && h(part);

export const chat: Panel = {
  talk: whenOpen(TalkTool),
  conversation: whenOpen(later(() => import("./Conversation.vue"))),
  "chat-form": whenOpen(later(() => import("./FormPlace.vue"))),
};
