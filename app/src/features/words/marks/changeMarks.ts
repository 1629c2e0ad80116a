import type { WordFamiliarity } from "@velmo/protocol";
import type { Ref } from "vue";
import { ApiError } from "../../../core/ApiError";
import { getSelfBooks } from "../../../core/calls/books";
import { accountNumber } from "../../../core/session";
import { showToast } from "../../../platform/dialogs";
import { openOver } from "../../../platform/pages/over";
import BookUnitsPop from "./BookUnitsPop.vue";
import { maySave } from "./maySave";
import WordFamiliarPop from "./WordFamiliarPop.vue";
import { favouriteIs, marksOf, setFamiliarity, toggleFavourite, type Marked } from "./wordStatus";

const askAgainMs = 20_000;
let known: { learner: string; askedAt: number; answer: Promise<boolean> } | undefined;

/** Whether she keeps word books of her own. Asked as soon as a star is shown, for that has to answer the finger. */
export function askForOwnBooks(): Promise<boolean> {
  const learner = accountNumber();
  if (!learner) return Promise.resolve(false);
  if (known?.learner !== learner || performance.now() - known.askedAt > askAgainMs) {
    // Without an answer the favourites are right for everybody.
    const answer = getSelfBooks().then(
      ({ list }) => list.length > 0,
      () => false,
    );
    known = { learner, askedAt: performance.now(), answer };
  }
  return known.answer;
}

const hasSelfBooks = () => (known?.learner === accountNumber() ? known.answer : askForOwnBooks());

/** The book and unit in which the word was met. */
type Place = { bookId?: string; unitName?: string };

/**
 * A tap on a word's star, on any page: whoever keeps books of her own says where the word belongs, for all others, and
 * with `atOnce`, it goes on or off at once. Answers with whether the word is a favourite now, or nothing when that
 * wasn't touched.
 */
export async function toggleCollect(
  word: Marked,
  { bookId, unitName, atOnce }: Place & { atOnce?: boolean } = {},
): Promise<boolean | undefined> {
  if (!(await maySave())) return undefined;
  if (!atOnce && (await hasSelfBooks())) {
    const filed = await new Promise<{ collect: boolean; res: number } | undefined>((resolve) => {
      openOver(BookUnitsPop, () => ({ wordId: word.id, word: word.word, onClose: resolve }));
    });
    if (!filed) return undefined;
    // A star may not show what she has chosen.
    showToast(!filed.collect ? "操作成功" : filed.res === 1 ? "⭐ 已收藏" : "☁️ 取消收藏");
    if (!filed.collect) return undefined;
    await favouriteIs(word, filed.res === 1);
  } else await toggleFavourite(word, bookId, unitName);
  return marksOf(word).collect === 1;
}

/**
 * Asks how well a word is known, and keeps it. Nothing when she thought better of it. With `pinned` she may pin the
 * steps to the page; `failed` is what she hears when it can't be kept.
 */
export async function changeFamiliarity(
  word: Marked,
  { bookId, unitName, pinned, failed }: Place & { pinned?: Ref<boolean>; failed?: string } = {},
): Promise<WordFamiliarity | undefined> {
  if (!(await maySave())) return undefined;
  return new Promise((resolve) => {
    const close = openOver(WordFamiliarPop, () => ({
      type: marksOf(word).studyType,
      pinnable: pinned !== undefined,
      pinned: pinned?.value,
      onTogglePin: () => pinned && (pinned.value = !pinned.value),
      onChangeWordType: async (code: WordFamiliarity) => {
        // Refused: the question stays.
        try {
          await setFamiliarity(word, code, bookId, unitName);
        } catch (error) {
          if (!failed || !(error instanceof ApiError) || error.isNeedLogin) throw error;
          return showToast(failed);
        }
        close();
        showToast("操作成功", "success");
        resolve(code);
      },
      onClose: () => resolve(undefined),
    }));
  });
}
