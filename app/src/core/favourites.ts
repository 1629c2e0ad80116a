import type { ContentKind } from "@velmo/protocol";
import { showToast } from "../platform/dialogs";
import { trackEvent } from "./analytics";
import { updateChapterFavorite } from "./calls/chapters";
import { updateColumnFavorite, updateProgramFavorite } from "./calls/media";
import { favourArticle } from "./calls/reading";
import { favourStory } from "./calls/stories";
import { noteMistake } from "./mistakes";
import { whenSignedIn } from "./signedIn";

type Flag = { favoriteFlag: number };
type Store = (id: string, favoriteFlag: 0 | 1) => Promise<Flag>;

/** Who keeps the heart of each kind. A kind that isn't here has none. */
const stores: { [Kind in ContentKind]?: Store } = {
  VIDEO: (videoId, favoriteFlag) => updateProgramFavorite({ videoId, favoriteFlag }),
  READING: (targetUid, favoriteFlag) => favourArticle({ targetType: "ARTICLE", targetUid, favoriteFlag }),
  THEME_SERIES: (targetUid, favoriteFlag) => favourStory({ targetType: "SERIES", targetUid, favoriteFlag }),
  THEME_CASE: (targetUid, favoriteFlag) => favourStory({ targetType: "CASE", targetUid, favoriteFlag }),
  CHAPTER_BOOK: (bookId, favoriteFlag) => updateChapterFavorite({ bookId, favoriteFlag }),
  /** A chapter has its book's. */
  CHAPTER_PASSAGE: (bookId, favoriteFlag) => updateChapterFavorite({ bookId, favoriteFlag }),
  COLUMN: (channelId, favoriteFlag) => updateColumnFavorite({ channelId, favoriteFlag }),
};
export const hasHeart = (kind: ContentKind) => kind in stores;

const underWay = new WeakSet<object>();

/**
 * The heart of a film, an article, a book: it answers the finger at once, and turns back when the server refuses. Until
 * that is known, further taps do nothing. `changed` hears what holds in the end.
 */
export const toggleFavourite = (
  kind: ContentKind,
  id: string,
  entry: Flag,
  { failed = "收藏更新失败", changed = (_flag: number) => {} } = {},
) =>
  whenSignedIn(async () => {
    if (underWay.has(entry)) return;
    underWay.add(entry);
    const before = entry.favoriteFlag;
    const wished = before === 1 ? 0 : 1;
    entry.favoriteFlag = wished;
    try {
      const { favoriteFlag } = await stores[kind]!(id, wished);
      entry.favoriteFlag = favoriteFlag;
      trackEvent("favorite_changed", "FAVORITES", { contentId: id, result: favoriteFlag === 1 ? "added" : "removed" });
      changed(favoriteFlag);
    } catch (error) {
      noteMistake(error);
      entry.favoriteFlag = before;
      showToast(failed);
    } finally {
      underWay.delete(entry);
    }
  }, true);
