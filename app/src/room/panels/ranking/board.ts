import { closesWithBack } from "../../back";
import { roomEvents } from "../../events";
import { requestHost } from "../../host";
import { roomState } from "../../state";
import { visits } from "../friends/hub";
import { createRanking } from "./ranking";

export const board = createRanking(requestHost, () => roomState.account, visits.look);
closesWithBack(() => board.state.preview !== undefined, board.closeRoom);
/** How far she has read, while she looks at a room. */
export const place = { top: 0 };

let { account } = roomState;
roomEvents.on("zolu-wallet", () => {
  if (account !== roomState.account) board.reset();
  account = roomState.account;
});
