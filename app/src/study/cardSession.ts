import type { CardSession } from "@velmo/protocol";
import { computed, shallowRef } from "vue";
import { ApiError } from "../core/ApiError";
import { commitCardSession, loadCardSession, startCardSession } from "../core/calls/cards";
import { links } from "../core/links";
import { sentenceOf } from "../core/mistakes";
import { accountNumber } from "../core/session";
import { confirmDialog, showToast } from "../platform/dialogs";
import { usePage } from "../platform/pages/hooks";
import { getCurrentPage, navigateBack, navigateTo, pages, redirectTo } from "../platform/pages/stack";

type Query = Record<string, string>;

/** Which page runs a mode, and how that page hears what stands behind the colon. */
const modes: [RegExp, (asked: string, cardSessionId: string) => string][] = [
  [/^read:([12])$/, (simple, cardSessionId) => links.words({ simple, cardSessionId })],
  [/^single:([0-8])$/, (type, cardSessionId) => links.practice({ type, cardSessionId })],
  [/^all:(10|\d)$/, (type, cardSessionId) => links.integratedPractice({ type, cardSessionId })],
  [/^quick$/, (_, cardSessionId) => links.quickPractice({ type: "0", cardSessionId })],
];

/** Where a run of this mode goes on. */
export function getCardSessionPage(mode: string, sessionId: string) {
  for (const [form, link] of modes) {
    const found = form.exec(mode);
    if (found) return link(found[1] ?? "0", sessionId);
  }
  throw new ApiError(-1, "学习模式无效");
}

/** The words from the chosen one on, and then those before it; each once. */
export function rotateWordIds(wordIds: readonly (number | string)[], start = 0) {
  const ids = [...new Set(wordIds.map(Number))].filter((id) => Number.isSafeInteger(id) && id > 0);
  const from = Math.max(0, Math.min(Number(start) || 0, ids.length - 1));
  return [...ids.slice(from), ...ids.slice(0, from)];
}

/** Studies words of a card book in a run that the server keeps, so that it goes on anywhere. */
export async function openCardSession(cardBookId: string, mode: string, wordIds: number[]) {
  const session = await startCardSession({ cardBookId, mode, wordIds });
  if (session.finished) return showToast("本次学习已完成");
  return navigateTo(getCardSessionPage(session.mode, session.sessionId));
}

/**
 * A page's part in a run through a card book. Without one in the address it stays inactive, and `prepare` and
 * `orderWords` hand back what they are given. A word that the server doesn't take stays where it is: whoever commits
 * it tries again when the learner does.
 */
export function useCardSession() {
  const page = usePage();
  const session = shallowRef<CardSession>();
  let learner = "";

  /** The query to study by. Nothing when the run can't go on here: the learner has been asked what to do then. */
  async function prepare(query: Query) {
    try {
      return query.cardSessionId ? await join(query) : query;
    } catch (error) {
      if (error instanceof ApiError && error.isNeedLogin) throw error;
      if (getCurrentPage() === page) void showCardSessionError(error, query);
    }
  }
  async function join(query: Query): Promise<Query> {
    learner = accountNumber();
    let found = await loadCardSession({ sessionId: query.cardSessionId! });
    if (query.reportRetry) found = await startAgain(found, query.wordIds);
    if (learner !== accountNumber()) throw new ApiError(-1, "账号已切换，请重新进入");
    if (found.finished) throw new ApiError(4000, "本次学习已完成，请返回词书");
    const [path, asked] = getCardSessionPage(found.mode, found.sessionId).split("?");
    if (path !== page.path) throw new ApiError(4000, "学习模式不匹配，请返回词书");

    session.value = found;
    showToast(found.resumeNotice);
    // A reload joins the new run, not the one that the report was about.
    const { reportRetry: _, ...rest } = query;
    return {
      ...rest,
      ...Object.fromEntries(new URLSearchParams(asked)),
      wordIds: found.wordIds.join("|"),
      bookId: found.book.bookId,
      index: "0",
    };
  }
  /** The words of a report once more. */
  async function startAgain({ book: { cardBookId }, mode }: CardSession, wordIds = "") {
    const again = rotateWordIds(wordIds.split("|"));
    if (!again.length) throw new ApiError(4000, "原报告已失效，请返回词书");
    return startCardSession({ cardBookId, mode, wordIds: again });
  }

  function orderWords<Word extends { wordId: number }>(words: Word[]) {
    if (!session.value) return words;
    const known = new Map(words.map((word) => [word.wordId, word]));
    const ordered = session.value.wordIds.flatMap((id) => known.get(id) ?? []);
    if (ordered.length < session.value.wordIds.length) throw new ApiError(-1, "学习单词详情不完整，请重试");
    return ordered;
  }

  let pending: Promise<void> | undefined;
  /** One at a time: asked again meanwhile, it answers with the one on its way. */
  const commit = (answer: { wordId: number; star?: number | null; skip?: boolean }) =>
    (pending ??= send(answer).finally(() => (pending = undefined)));
  async function send(answer: Parameters<typeof commit>[0]) {
    const { sessionId, revision } = session.value!;
    if (learner !== accountNumber()) throw new ApiError(-1, "账号已切换，学习记录未提交");
    const reached = await commitCardSession({ sessionId, revision, ...answer });
    session.value = { ...session.value!, revision: reached.revision };
  }

  return {
    active: computed(() => session.value !== undefined),
    prepare,
    orderWords,
    commit,
    /** A word was read, and she goes on. */
    advanceReading: async (wordId: number) => session.value && commit({ wordId }),
  };
}

/** Try again, or back to the books? */
async function showCardSessionError(error: unknown, { cardSessionId = "" }: Query) {
  const page = getCurrentPage()!;
  // A second try can't change what the server or this page has decided.
  const isFinal = error instanceof ApiError && error.isRefusal;
  const again = await confirmDialog({
    title: "暂时无法继续学习",
    text: sentenceOf(error, "学习记录加载失败"),
    confirm: "重试",
    cancel: "返回",
    offer: isFinal ? "cancel" : "confirm",
  });
  if (getCurrentPage() !== page) return;
  if (again) await redirectTo(`${page.path}?cardSessionId=${encodeURIComponent(cardSessionId)}`);
  else if (pages.length > 1) navigateBack();
  else await redirectTo(links.cardBooks());
}
