/*
 * Keeps the rules of a card-sorting solitaire as functions that change a SolitaireGame in place
 * and show nothing. A first tap sets `selection`; a second one on another column or on a category
 * makes it a move or a penalty. Before piles or score change, a copy goes into `snapshot`, so just
 * one step can be taken back. What came of a call is told by its result, a boolean or a
 * SolitaireOutcome.
 */
import type { CardCategory } from "@velmo/protocol";
import { shuffleWith } from "@velmo/rules";

export type SolitaireCard = {
  /**
   * Counted from 1 before the shuffle. tapCard compares ids, not objects, because drawing and
   * undoing put copies in place of the cards.
   */
  id: number;
  word: string;
  trans: string;
  image: string;
  /** Its face shows the word, not the picture. */
  showImage: boolean;
  /**
   * Index into the categories that were dealt, and so into `foundations` too.
   */
  categoryIdx: number;
  isFaceUp: boolean;
};
/** A column's card with all that lie on it, or the top of the waste. */
export type SolitaireSelection = { fromCard: SolitaireCard } & (
  { fromType: "waste" } | { fromType: "tableau"; fromCol: number; fromIdx: number }
);
type Piles = {
  /** The last one is drawn next. */
  stock: SolitaireCard[];
  waste: SolitaireCard[];
  foundations: SolitaireCard[][];
  /** The last card of a column lies in front. */
  tableau: SolitaireCard[][];
  score: number;
};
export type SolitaireSnapshot = Piles;
export type SolitaireGame = Piles & {
  total: number;
  won: boolean;
  selection: SolitaireSelection | null;
  /**
   * Null before the first change and after an undo, so a second undo in a row does nothing.
   */
  snapshot: SolitaireSnapshot | null;
};

const columnSizes = [3, 4, 3, 4];

export function dealSolitaire(categories: readonly CardCategory[], random: () => number = Math.random): SolitaireGame {
  const cards = categories.flatMap(({ words }, categoryIdx) =>
    words.map(({ title, trans, image }) => ({
      word: title,
      trans,
      image,
      showImage: !image || random() < 0.5,
      categoryIdx,
      isFaceUp: false,
    })),
  );
  // Ids are set on copies first, then the order is mixed.
  const deck = shuffleWith(
    cards.map((card, at) => ({ ...card, id: at + 1 })),
    random,
  );
  // Each splice shortens `deck`, and what is left becomes the stock: of 20 cards 14 are laid out
  // and 6 remain. With fewer than 14 the later columns come out short or empty.
  const tableau = columnSizes.map((size) => deck.splice(0, size));
  for (const column of tableau) turnUpLast(column);
  return {
    stock: deck,
    waste: [],
    foundations: categories.map(() => []),
    tableau,
    score: 0,
    total: cards.length,
    won: false,
    selection: null,
    snapshot: null,
  };
}

function turnUpLast(column: SolitaireCard[]) {
  const last = column.at(-1);
  if (last) last.isFaceUp = true;
}

/**
 * The cards are copied as well as the piles: turnUpLast changes a card itself, and a shared one
 * would be turned up in the snapshot too.
 */
const copied = (piles: readonly SolitaireCard[][]) => piles.map((pile) => pile.map((card) => ({ ...card })));
/**
 * Must run before the change it guards, and replaces the snapshot of the step before.
 */
function remember(game: SolitaireGame) {
  const [stock, waste] = copied([game.stock, game.waste]) as [SolitaireCard[], SolitaireCard[]];
  const { score } = game;
  game.snapshot = { stock, waste, foundations: copied(game.foundations), tableau: copied(game.tableau), score };
}
export function undoLast(game: SolitaireGame): boolean {
  if (!game.snapshot || game.won) return false;
  // The snapshot's arrays become the live piles. They aren't shared, since the snapshot is dropped
  // in the same step.
  Object.assign(game, game.snapshot, { selection: null, snapshot: null });
  return true;
}

/**
 * An empty stock is no hindrance while the waste has cards, for drawing then turns the waste over.
 */
export const canDraw = ({ stock, waste, won }: SolitaireGame) => !won && stock.length + waste.length > 0;

/** The next card of the stock, or the waste as a new stock in its old order. */
export function drawCard(game: SolitaireGame): boolean {
  if (!canDraw(game)) return false;
  remember(game);
  game.selection = null;
  const card = game.stock.pop();
  if (card) game.waste.push({ ...card, isFaceUp: true });
  else {
    // Drawn as a, b, c, the waste becomes the stock c, b, a, and pop gives a first again.
    game.stock = game.waste.map((one) => ({ ...one, isFaceUp: false })).reverse();
    game.waste = [];
  }
  return true;
}

/** The card and all that lie on it are turned up and of one category. */
export function isMovableRun(column: readonly SolitaireCard[], from: number): boolean {
  // Undefined for an empty column or an index past its end. Without that check `every` would
  // answer true for the empty rest.
  const first = column[from];
  return (
    first !== undefined &&
    column.slice(from).every(({ isFaceUp, categoryIdx }) => isFaceUp && categoryIdx === first.categoryIdx)
  );
}
export function canStackRun(cards: readonly SolitaireCard[], from: number, target: readonly SolitaireCard[]): boolean {
  const last = target.at(-1);
  return isMovableRun(cards, from) && (!last || (last.isFaceUp && last.categoryIdx === cards[from]!.categoryIdx));
}

/**
 * A column of 5 selected from index 3 gives 2. Ask before a move, which shortens the column.
 */
export const selectedCount = ({ selection, tableau }: SolitaireGame) =>
  !selection ? 0 : selection.fromType === "waste" ? 1 : tableau[selection.fromCol]!.length - selection.fromIdx;

/** What is selected goes onto another pile, and what it lay on is turned up. */
function move(game: SolitaireGame, target: (game: SolitaireGame) => SolitaireCard[]) {
  remember(game);
  const { selection } = game;
  // Callers make sure that something is selected.
  if (selection!.fromType === "waste") target(game).push(game.waste.pop()!);
  else {
    const column = game.tableau[selection!.fromCol]!;
    // The run keeps its order, so its front card is in front again on the target.
    target(game).push(...column.splice(selection!.fromIdx));
    turnUpLast(column);
  }
  game.won = game.foundations.flat().length === game.total;
}

export type SolitaireOutcome =
  | { type: "ignored" | "blocked" | "selected" | "cancelled" }
  | { type: "stacked" | "collected" | "wrong"; count: number };

/**
 * No card moves. The score never falls below 0: with 2 points and 3 cards selected it becomes 0,
 * while the outcome still says 3.
 */
function pay(game: SolitaireGame): SolitaireOutcome {
  const count = selectedCount(game);
  remember(game);
  game.score = Math.max(0, game.score - count);
  game.selection = null;
  return { type: "wrong", count };
}

/** A card of a column is tapped, or without a place the top of the waste. */
export function tapCard(game: SolitaireGame, place?: { column: number; at: number }): SolitaireOutcome {
  const column = place && game.tableau[place.column]!;
  const card = place ? column![place.at] : game.waste.at(-1);
  // Covers a missing card, one lying face down and a game already won.
  if (!card?.isFaceUp || game.won) return { type: "ignored" };
  if (place && !isMovableRun(column!, place.at)) return { type: "blocked" };
  const { selection } = game;
  if (selection?.fromCard.id === card.id) {
    game.selection = null;
    return { type: "cancelled" };
  }
  // Falsy for the waste and for the column that the selection came from: a tap there selects anew.
  const isOtherColumn = place && !(selection?.fromType === "tableau" && selection.fromCol === place.column);
  if (selection && isOtherColumn) {
    // The column has a front card, for one of its cards was tapped, and the run check above gives
    // both the same category.
    if (column!.at(-1)!.categoryIdx !== selection.fromCard.categoryIdx) return pay(game);
    return stack(game, place.column);
  }
  game.selection = place
    ? { fromCard: card, fromType: "tableau", fromCol: place.column, fromIdx: place.at }
    : { fromCard: card, fromType: "waste" };
  return { type: "selected" };
}

function stack(game: SolitaireGame, column: number): SolitaireOutcome {
  // Counted first, because the move takes the cards out of their old column.
  const count = selectedCount(game);
  move(game, ({ tableau }) => tableau[column]!);
  game.selection = null;
  return { type: "stacked", count };
}
/** An empty column takes anything. */
export const tapEmptyColumn = (game: SolitaireGame, column: number): SolitaireOutcome =>
  game.selection && !game.won && !game.tableau[column]!.length ? stack(game, column) : { type: "ignored" };

/** What is selected is sorted into a category: the more at once, the better. */
export function tapFoundation(game: SolitaireGame, category: number): SolitaireOutcome {
  if (!game.selection || game.won) return { type: "ignored" };
  if (game.selection.fromCard.categoryIdx !== category) return pay(game);
  const count = selectedCount(game);
  move(game, ({ foundations }) => foundations[category]!);
  // Three cards at once bring 9 points, one by one only 3. Stacking by itself brings none.
  game.score += count ** 2;
  game.selection = null;
  return { type: "collected", count };
}
