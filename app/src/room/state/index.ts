export { flushActivities, logActivity } from "./activity";
export * from "./catalogue";
export * from "./changes";
export * from "./coins";
export {
  applyVisitLayout,
  isLayoutKnown,
  ownSocialLayout,
  placeItem,
  readStoredLayout,
  refreshLayout,
  resolveLayout,
  restoreOwnLayout,
  roomLayout,
  visitLayout,
  type RoomLayout,
} from "./layout";
export * from "./products";
export {
  acceptCare,
  acceptGrowth,
  accountKey,
  compareGrowth,
  isReferralEntryVisible,
  lastLevelKey,
  petLevel,
  refreshRoom,
  roomState,
  type RoomRecord,
} from "./roomState";
