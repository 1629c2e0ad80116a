/*
 * Tells whether a theme can be played here: its gameplay type must be known and
 * `gameplaySupported` not false, so a missing flag passes. `mayPlay` also explains a no.
 */
import type { ThemeKind } from "@velmo/protocol";
import { confirmDialog } from "../../platform/dialogs";
import { isKnown } from "./kinds";

export const isPlayable = ({ gameplayType, gameplaySupported }: ThemeKind) =>
  isKnown(gameplayType) && gameplaySupported !== false;

export const upgradeMessage = (kind: ThemeKind) => kind.upgradeMessage || "当前版本暂不支持该主题玩法，请升级后继续";

/** False after having told her why not. */
export async function mayPlay(kind: ThemeKind) {
  if (isPlayable(kind)) return true;
  await confirmDialog({ title: "需要升级", text: upgradeMessage(kind), cancel: "" });
  return false;
}
