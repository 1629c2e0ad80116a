import { later } from "../../later";
import type { Panel } from "../../places";
import FriendsTool from "./FriendsTool.vue";
import InviteTool from "./InviteTool.vue";

export const friends: Panel = {
  "friends-open": FriendsTool,
  "room-share-invite": InviteTool,
  "visit-banner": later(() => import("./VisitBanner.vue")),
  "invite-notice": later(() => import("./InviteNotice.vue")),
  over: later(() => import("./FriendsOver.vue")),
};
