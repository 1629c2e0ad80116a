import type { Component, InjectionKey } from "vue";

/** Where panels stand on the room's page, named as their elements are, from top to bottom. */
export type Place =
  // head
  | "nameplate"
  | "medals-open"
  | "friends-open"
  | "welcome-replay"
  | "profile-coins"
  | "visit-banner"
  | "task"
  // over the picture
  | "level-celebration"
  | "rank-open"
  | "diary-open"
  | "bedtime-toggle"
  | "room-music"
  | "view"
  | "wear"
  | "furnish"
  | "shop-link"
  | "room-share-invite"
  // foot: one column, in which whatever appears pushes up what stands above
  | "care-celebration"
  | "medal-celebration"
  | "invite-notice"
  | "conversation"
  | "tray"
  | "try-on"
  | "study-session"
  | "chat-form"
  | "feed"
  | "play"
  | "talk"
  | "study-open"
  // over the picture, while he is in the yard
  | "garden-panel"
  // in place of the room
  | "shop-page"
  | "race-page"
  | "welcome-layer";

/** What a panel's folder puts on the page. `over` holds its dialogs and sheets, and whatever else needs no place. */
export type Panel = Partial<Record<Place, Component>> & { over?: Component };

type Places = { at(place: Place): Component | undefined; over: Component[] };
export const placesKey: InjectionKey<Places> = Symbol("places");
