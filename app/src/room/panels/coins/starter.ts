import notices from "virtual:pet-lines/notices";
import { readStored, writeStored } from "../../../platform/storage";
import { roomEvents } from "../../events";
import { showHint } from "../../page";
import { accountKey, roomState } from "../../state";

/** A new learner hears once what she may do for nothing. */
export function startStarterNotice() {
  const tell = () => {
    const { account, starter, growth } = roomState;
    const key = `${accountKey()}.starterNotice`;
    if (!account || starter?.food !== 3 || starter.play !== 3) return;
    if (document.documentElement.dataset.intro === "playing" || readStored(key)) return;
    writeStored(key, "shown");
    showHint(growth?.phase === "EGG_CHECK_IN" ? notices.starterFirst : notices.starter);
  };
  roomEvents.on("zolu-wallet", tell);
  roomEvents.on("zolu-room-enter", tell);
}
