import type { ThemeKind } from "@velmo/protocol";
import { confirmDialog } from "../../platform/dialogs";

/** Detective stories can be played here; other kinds may come with a later version of the app. */
export const isPlayable = ({ gameplayType, gameplaySupported }: ThemeKind) =>
  gameplayType === "DETECTIVE" && gameplaySupported !== false;

export const upgradeMessage = (kind: ThemeKind) => kind.upgradeMessage || "当前版本暂不支持该主题玩法，请升级后继续";

/** False after having told her why not. */
export async function mayPlay(kind: ThemeKind) {
  if (isPlayable(kind)) return true;
  await confirmDialog({ title: "需要升级", text: upgradeMessage(kind), cancel: "" });
  return false;
}
