import type { ChapterPassage } from "@velmo/protocol";
import { computed, reactive, ref, shallowReactive, shallowRef } from "vue";

type Direction = "next" | "previous";
type Piece = Pick<ChapterPassage, "accountId" | "book" | "chunks">;
type Listed = ChapterPassage["chunks"];

/**
 * A chapter comes in pieces: first the one where she reads, then its neighbours, one at a time. What is there stays,
 * whatever happens to the next; a piece that failed comes when it is asked for again.
 */
export function createChunks<P extends Piece>(fetchPiece: (passageId: string) => Promise<P>) {
  /** All of them in their order, loaded or not. */
  const list = shallowRef<Listed>([]);
  const order = shallowRef<string[]>([]);
  const pieces = shallowReactive(new Map<string, P>());
  const loading = ref<Direction>();
  const failed = reactive({ next: false, previous: false });
  let running: Promise<boolean> | undefined;

  const loaded = computed(() => order.value.flatMap((id) => pieces.get(id) ?? []));
  const first = computed(() => order.value.findIndex((id) => pieces.has(id)));
  const hasPrevious = computed(() => first.value > 0);
  const hasNext = computed(() => first.value >= 0 && first.value + pieces.size < order.value.length);

  function start(piece: P) {
    const ids = piece.chunks.length ? piece.chunks.map(({ passageId }) => passageId) : [piece.book.passageId];
    if (!ids.includes(piece.book.passageId) || new Set(ids).size < ids.length || ids.includes(""))
      throw new Error("the pieces of this chapter don't fit together");
    pieces.clear();
    [loading.value, running] = [undefined, undefined];
    [failed.next, failed.previous] = [false, false];
    [order.value, list.value] = [ids, piece.chunks];
    pieces.set(piece.book.passageId, piece);
  }

  /** Another edition of the book, or another learner's, would tear the text. */
  function fits(piece: P, passageId: string) {
    const [{ accountId, book }] = loaded.value as [P];
    return (
      piece.book.passageId === passageId &&
      piece.book.versionId === book.versionId &&
      piece.book.articleId === book.articleId &&
      piece.accountId === accountId
    );
  }

  async function fetchOne(direction: Direction, passageId: string) {
    const mine = order.value;
    try {
      const piece = await fetchPiece(passageId);
      if (mine !== order.value) return false;
      if (!fits(piece, passageId)) throw new Error("this piece belongs to another text");
      pieces.set(passageId, piece);
      return true;
    } catch (error) {
      if (mine === order.value) failed[direction] = true;
      console.warn("a piece of the chapter is missing", error);
      return false;
    } finally {
      if (mine === order.value) [loading.value, running] = [undefined, undefined];
    }
  }

  /** True when a piece has come. One that failed is fetched again only when she `insists`. */
  function load(direction: Direction, insists = false): Promise<boolean> {
    if (running) return loading.value === direction ? running : Promise.resolve(false);
    if (failed[direction] && !insists) return Promise.resolve(false);
    const passageId = order.value[direction === "next" ? first.value + pieces.size : first.value - 1];
    if (first.value < 0 || passageId === undefined) return Promise.resolve(false);
    loading.value = direction;
    failed[direction] = false;
    running = fetchOne(direction, passageId);
    return running;
  }

  /** What stands on the pages around this one, that they are there when she turns to them. */
  async function keepAround(page: number, insists = false) {
    const ends = () => [loaded.value[0], loaded.value.at(-1)].map((piece) => pagesOf(piece?.book.passageId));
    const goesOn = (direction: Direction) => running ?? load(direction, insists);
    while (hasNext.value && ends()[1]![1] <= page + 1) if (!(await goesOn("next"))) break;
    while (hasPrevious.value && ends()[0]![0] >= page - 1) if (!(await goesOn("previous"))) break;
  }
  const pagesOf = (passageId = "") => list.value.find((chunk) => chunk.passageId === passageId)?.pages ?? [1, 1];
  /** Whether all of a page is there. */
  const isWhole = (page: number) =>
    list.value.every(({ passageId, pages: [first, last] }) => page < first || page > last || pieces.has(passageId));
  return { start, load, keepAround, isWhole, loaded, loading, failed, hasPrevious, hasNext };
}
