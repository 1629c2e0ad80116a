import { loadCardSession, startCardSession } from "../core/calls/cards";
import { ApiError } from "../core/ApiError";
import { links } from "../core/links";
import { sendAnswers } from "../core/scoreSubmitQueue";
import { showToast } from "../platform/dialogs";
import { navigateTo } from "../platform/pages/stack";

/** The words that are left of a run through a card book. The server keeps it, so it goes on anywhere. */
export async function joinCardSession(sessionId: string) {
  await sendAnswers();
  const { finished, resumeNotice, wordIds } = await loadCardSession({ sessionId });
  if (finished) throw new ApiError(-1, "本次学习已完成，请返回词书");
  showToast(resumeNotice);
  return wordIds;
}

/** "read:1", "single:4", "all:10", "quick": the page for each kind, which is told what stands behind the colon. */
function sessionLink(mode: string, cardSessionId: string) {
  const [kind, type = "0"] = mode.split(":");
  switch (kind) {
    case "read":
      return links.words({ simple: type, cardSessionId });
    case "single":
      return links.practice({ type, cardSessionId });
    case "all":
      return links.integratedPractice({ type, cardSessionId });
    default:
      return links.quickPractice({ type, cardSessionId });
  }
}

/** Studies these words of a card book, from the chosen one on and then from the beginning. */
export async function openCardSession(cardBookId: string, mode: string, wordIds: readonly number[], start = 0) {
  const from = Math.min(Math.max(0, start), wordIds.length - 1);
  const session = await startCardSession({
    cardBookId,
    mode,
    wordIds: [...wordIds.slice(from), ...wordIds.slice(0, from)],
  });
  if (session.finished) return showToast("本次学习已完成");
  return navigateTo(sessionLink(session.mode, session.sessionId));
}
