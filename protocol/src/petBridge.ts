import type { Body, Path, Reply } from "./index.ts";
import type { GuestRoom, RoomState } from "./pet.ts";

/*
 * The pet's room is a page of its own, which the pet tab shows in a frame. All that they say to each other stands here.
 */

export const petRoomAddress = "/hybrid/html/zolu-pet/index.html";
/** As the tab opens it: on the first visit there is a film. */
export const petVisitAddress = `${petRoomAddress}?welcome=first`;

/** What the tab does for the room by itself. */
type DoneByTab = {
  /** To the home, where today's words are. */
  learn: { body: object; value: void };
  /** To the login, and back to the room. */
  login: { body: object; value: void };
  /** Also in place of the server's call: the tab adds which words the home shows. */
  chat: {
    body: Omit<Body<"/kq/seed/zolu/chat">, "mainBookVersion" | "curBook">;
    value: Reply<"/kq/seed/zolu/chat">;
  };
  /** Without a login the shop alone. */
  room: { body: object; value: RoomState | GuestRoom };
  "chat-availability": { body: object; value: boolean };
  /** Records until its `release`, for which the request's id is the name, and answers what was said. */
  listen: { body: object; value: { text: string } };
  release: { body: { id?: string; cancel?: boolean }; value: void };
  "share-friend-invite": { body: { code: string }; value: void };
  "copy-friend-invite": { body: { code: string }; value: void };
  "copy-friend-code": { body: { code: string }; value: void };
};

/** What the tab passes on to the server: each call below this path is an action of the same name. */
type PassedOn = {
  [
    Call in Path as Call extends `/kq/seed/zolu/${infer Action}`
      ? Exclude<Action, "transcribe" | keyof DoneByTab>
      : never
  ]: {
    body: Body<Call>;
    value: Reply<Call>;
  };
};

export type PetActions = DoneByTab & PassedOn;
export type PetAction = keyof PetActions;

/** How long the room waits for an answer: a little longer than the tab waits for the server. */
export const petActionMs = (action: PetAction) =>
  action === "listen" ? 105_000 : action === "catalog" ? 18_000 : 85_000;

/** Every request is answered once, under its id. */
type PetRequest = {
  [Action in PetAction]: { type: "zolu-request"; id: string; action: Action; body: PetActions[Action]["body"] };
}[PetAction];
type PetResponse = { type: "zolu-response"; id: string } & (
  | { value?: PetActions[PetAction]["value"] }
  /** A sentence for the learner. `isRefusal`: the server has said no, and asking again won't help. */
  | { error: string; isRefusal?: boolean }
);

export type MessageFromRoom =
  | PetRequest
  /** The word race takes the whole screen, or gives it back. */
  | { type: "zolu-race-route"; open: boolean }
  /** So does the film of the first visit. */
  | { type: "zolu-welcome"; playing: boolean }
  /** Something lies open in his room that the back key closes: a dialog, a tray, the shop. */
  | { type: "zolu-over"; open: boolean }
  /** The room begins to sound, or has fallen silent; whatever else was playing in the app makes room. */
  | { type: "zolu-sound"; playing: boolean }
  /** A mistake of ours, for the server's log. The app hears it whether she looks at the room or not. */
  | { type: "zolu-mistake"; message: string; stack?: string };
export type MessageToRoom =
  | PetResponse
  /** She has come, or come back. A room that was opened before waits for this. */
  | { type: "zolu-visit" }
  /** She looks at another page. */
  | { type: "zolu-away" }
  /** The back key, while she races. */
  | { type: "zolu-race-back" }
  /** The back key, while something lies open. */
  | { type: "zolu-back" };
export type PetBridgeMessage = MessageFromRoom | MessageToRoom;
