import { shuffleWith } from "@velmo/rules";

/** What a tile shows. Every tile has a copy of its own. */
export type TileFace = {
  wordId: number;
  word: string;
  explain: string;
  /** As much of the meaning as a small tile has room for. */
  short: string;
  /** The meaning as lists of words read it: a JSON list. */
  wordExplain: string;
  image: string;
  audio: string;
  ukAudio: string;
  uk: string;
  /** The word where it may break, for a small tile. */
  splitWord: string;
  /** An English tile: it shows the word, the other kind the meaning. */
  op: boolean;
  /** It is about to leave the tray with its two partners. */
  showBlue: boolean;
};
export type BoardTile = {
  id: number;
  icon: TileFace;
  x: number;
  y: number;
  z: number;
  width: number;
  height: number;
  isCovered: boolean;
  /** In the tray, or gone from there. */
  isTaken?: boolean;
};
type Size = { width: number; height: number };

/**
 * Each board has a way out. `openSets`: so many triples are mixed on it. `seen`: so many tiles of it lie free at once;
 * with three, whoever looks well finds a whole triple at every moment.
 */
export const difficulties = [
  { id: "easy", label: "简单", groupSize: 5, layerCount: 2, openSets: 1, seen: 3 },
  { id: "normal", label: "普通", groupSize: 10, layerCount: 4, openSets: 1, seen: 3 },
  { id: "hard", label: "困难", groupSize: 15, layerCount: 5, openSets: 2, seen: 1 },
] as const;
export type Difficulty = (typeof difficulties)[number];

export const traySize = 7;
export const tileCount = ({ layerCount }: Difficulty) => 15 * layerCount;

const tripleOf = (face: TileFace): TileFace[] => [true, true, false].map((op) => ({ ...face, op, showBlue: false }));
const chunked = <T>(list: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(list.length / size) }, (_, at) => list.slice(at * size, (at + 1) * size));

/** They may touch at their edges: a corner that is hardly hidden can still be read and tapped. */
const edgeShare = 0.35;
export function tileCovers(a: BoardTile, b: BoardTile): boolean {
  const edge = edgeShare * b.width;
  return (
    a.z > b.z &&
    Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x) > edge &&
    Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y) > edge
  );
}
function markCovered(tiles: readonly BoardTile[], board: readonly BoardTile[]) {
  for (const tile of tiles) tile.isCovered = board.some((other) => tileCovers(other, tile));
}

/** As large as the board allows: the tiles cover a small phone no more than a large one. */
export const tileSide = ({ width, height }: Size, most: number) =>
  Math.round(Math.max(54, Math.min(most, Math.sqrt(width * height) / 4.8)));

/** How far from the middle tiles lie. A wider heap shows more words at once, and tempts to begin too many. */
const spread = 0.325;
/** Thrown onto the board, each on a grid that makes edges meet. A later tile lies on the earlier ones. */
function scatter(count: number, { width: w, height: h }: Size, side: number, random: () => number): BoardTile[] {
  const step = side / 2.5;
  const place = (middle: number, reach: number, most: number) => {
    const at = middle + (2 * random() - 1) * reach - side / 2;
    return Math.max(10, Math.min(Math.round(at / step) * step, most - side - 10));
  };
  return Array.from({ length: count }, (_, id) => ({
    id,
    icon: undefined as unknown as TileFace, // bound below
    x: place(w / 2, spread * (w - side), w),
    y: place(h / 2, spread * (h - side), h),
    z: id,
    width: side,
    height: side,
    isCovered: false,
  }));
}

/** Some way to take all tiles, always some that nothing covers: so many at a time as `together` says, where there are. */
function removalOrder(tiles: readonly BoardTile[], together: number, random: () => number): BoardTile[] {
  const below = new Map(tiles.map((tile) => [tile, tiles.filter((other) => tileCovers(tile, other))]));
  const lying = new Map(tiles.map((tile) => [tile, 0]));
  for (const covered of below.values()) for (const tile of covered) lying.set(tile, lying.get(tile)! + 1);
  const free = tiles.filter((tile) => !lying.get(tile));
  const order: BoardTile[] = [];
  while (free.length) {
    const seen = Array.from({ length: Math.min(together, free.length) }, () =>
      free.splice(Math.floor(random() * free.length), 1),
    ).flat();
    order.push(...seen);
    for (const covered of seen.flatMap((tile) => below.get(tile)!)) {
      lying.set(covered, lying.get(covered)! - 1);
      if (!lying.get(covered)) free.push(covered);
    }
  }
  return order;
}

/** Every word once before any comes twice. */
function wordsInTurn(faces: readonly TileFace[], count: number, random: () => number): TileFace[] {
  const turns: TileFace[] = [];
  while (turns.length < count) turns.push(...shuffleWith(faces, random));
  return turns.slice(0, count);
}

/**
 * Faces in an order in which they can be taken with five places in the tray: never more than two triples are open at
 * once. Bound to a way in which the tiles can be removed, they make a board that can be cleared.
 */
function solvableFaces(faces: readonly TileFace[], { layerCount, openSets }: Difficulty, random: () => number) {
  const triples = wordsInTurn(faces, 5 * layerCount, random).map(tripleOf);
  return chunked(shuffleWith(triples, random), openSets).flatMap((open) => shuffleWith(open.flat(), random));
}

type Deal = {
  faces: readonly TileFace[];
  difficulty: Difficulty;
  /** Of the board, in px. */
  size: Size;
  /** Of a tile. */
  side: number;
  random?: () => number;
};

/** The tiles of a group's words, and the way in which they can all be taken. */
export function layBoard({ faces, difficulty, size, side, random = Math.random }: Deal) {
  const board = scatter(tileCount(difficulty), size, side, random);
  const way = removalOrder(board, difficulty.seen, random);
  for (const [place, face] of solvableFaces(faces, difficulty, random).entries()) way[place]!.icon = face;
  markCovered(board, board);
  return { board, way };
}

/** A tile moves from the board into the tray. False when it can't be taken. */
export function takeTile(board: BoardTile[], tray: TileFace[], tile: BoardTile): boolean {
  const place = board.indexOf(tile);
  if (place < 0 || tile.isCovered || tray.length >= traySize) return false;
  board.splice(place, 1);
  tile.isTaken = true;
  markCovered(
    board.filter((other) => tileCovers(tile, other)),
    board,
  );
  tray.push(tile.icon);
  return true;
}

/** Two English tiles and a meaning of one word that can leave the tray, or nothing. */
export function findTrayTriple(tray: readonly TileFace[]): TileFace[] | undefined {
  for (const { wordId } of tray) {
    const same = tray.filter((face) => face.wordId === wordId);
    const english = same.filter(({ op }) => op).slice(0, 2);
    const meaning = same.find(({ op }) => !op);
    if (english.length === 2 && meaning) return [...english, meaning];
  }
  return undefined;
}
