import type { Body, Path, Reply } from "./index.ts";

/*
 * The pet's room is a page of its own, which the pet tab shows in a frame. All that they say to each other stands here.
 */

export const petRoomAddress = "/hybrid/html/zolu-pet/index.html";

/** What the tab does for the room by itself. */
type DoneByTab = {
  /** To the home, where today's words are. */
  learn: { body: object; value: void };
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
  [Call in Path as Call extends `/kq/seed/zolu/${infer Action}` ? Action : never]: {
    body: Body<Call>;
    value: Reply<Call>;
  };
};

export type PetActions = DoneByTab & PassedOn;
export type PetAction = keyof PetActions;

/** Every request is answered once, under its id. */
type PetRequest = {
  [Action in PetAction]: { type: "zolu-request"; id: string; action: Action; body: PetActions[Action]["body"] };
}[PetAction];
type PetResponse = { type: "zolu-response"; id: string } & (
  | { value?: PetActions[PetAction]["value"] }
  /** A sentence for the learner. */
  | { error: string }
);

export type MessageFromRoom =
  | PetRequest
  /** The word race takes the whole screen, or gives it back. */
  | { type: "zolu-race-route"; open: boolean }
  /** So does the film of the first visit. */
  | { type: "zolu-welcome"; playing: boolean };
export type MessageToRoom =
  | PetResponse
  /** The back key, while she races. */
  | { type: "zolu-race-back" };
export type PetBridgeMessage = MessageFromRoom | MessageToRoom;
