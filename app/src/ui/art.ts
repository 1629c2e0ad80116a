/** Zolu as he feels: calm, glad, sorry, asleep … */
export type ZoluPose =
  | "calm"
  | "detective"
  | "detective-happy"
  | "explorer"
  | "explorer-happy"
  | "face"
  | "happy"
  | "listening"
  | "peeking"
  | "peeking-happy"
  | "peeking-sad"
  | "peeking-thinking"
  | "photographing"
  | "sad"
  | "scientist"
  | "scientist-happy"
  | "sleeping"
  | "thinking"
  | "walking"
  | "waving";

/** The larger drawings of app/art: practice tiles, covers, scenes. */
export type PictureName =
  | "wishing-pond"
  | "cover-balloon"
  | "cover-favourites"
  | "cover-lighthouse"
  | "cover-mistakes"
  | "cover-owl"
  | "cover-rocket"
  | "cover-tea"
  | "cover-train"
  | "cover-whale"
  | "crown-1"
  | "crown-2"
  | "crown-3"
  | "drum"
  | "empty-columns"
  | "empty-history"
  | "empty-programs"
  | "empty-search"
  | "empty-sentences"
  | "gronu-zolu"
  | "medal"
  | "pond"
  | "rainbow"
  | "trophy"
  | "welcome"
  | "card-battle"
  | "chinese-english"
  | "cloze-choice"
  | "english-meaning"
  | "learn-practise"
  | "learned"
  | "letters"
  | "listen-meaning"
  | "match"
  | "mode-listen-order"
  | "mode-translate-order"
  | "monster"
  | "own-book"
  | "phonetics"
  | "photo"
  | "picture-english"
  | "picture-meaning"
  | "plan"
  | "pocket-player"
  | "remember"
  | "sentence-blank"
  | "sentence-notebook"
  | "sentence-speaking"
  | "solitaire"
  | "spelling-check"
  | "stacked-tiles"
  | "study-group"
  | "whole-book"
  | "word-cards"
  | "word-game"
  | "word-notebook"
  | "word-pairs";

/**
 * Eager, so the addresses are there at once and can be used while a page is drawn. `no-inline`
 * keeps small drawings as files with an address of their own instead of data in the code.
 */
const files = import.meta.glob<string>(
  ["../../art/zolu.svg", "../../art/{zolu,pictures}/*.svg", "../../art/icons/tiles/*.svg"],
  {
    query: "?url&no-inline",
    import: "default",
    eager: true,
  },
);
/**
 * The path must be spelled as in the patterns above, since it is the key. A name without a drawing
 * gives undefined, whatever the type says.
 */
const addressOf = (path: string) => files[`../../art/${path}.svg`];

/**
 * The calm pose lies one level higher than the others: "calm" leads to `zolu.svg`, "sad" to
 * `zolu/sad.svg`.
 */
export const zoluAddress = (pose: ZoluPose) => addressOf(pose === "calm" ? "zolu" : `zolu/${pose}`);
/**
 * Tiles are looked up only when `pictures` has no such name, so a drawing there wins over a tile
 * of the same name.
 */
export const pictureAddress = (name: PictureName) => addressOf(`pictures/${name}`) ?? addressOf(`icons/tiles/${name}`);

/**
 * Not eager: each entry is a function that loads the SVG's text when it is called.
 */
const drawings = import.meta.glob<string>(["../../art/zolu.svg", "../../art/zolu/*.svg"], {
  query: "?raw",
  import: "default",
});

/** Brings poses that may be wanted when the network is lost: too late to ask for them. */
export function prepareZolu(...poses: ZoluPose[]) {
  for (const pose of poses) {
    // The address and the raw text are loaded separately, so a pose is fetched both ways: here for
    // pages that show it as an image.
    Object.assign(new Image(), { fetchPriority: "low", src: zoluAddress(pose) });
    // Nobody waits for this, so a failed load is swallowed here rather than left as an unhandled
    // rejection.
    drawingOfZolu(pose).catch(() => undefined);
  }
}

/** The drawing itself, for a page in which he moves. */
export const drawingOfZolu = (pose: ZoluPose) =>
  drawings[`../../art/${pose === "calm" ? "zolu" : `zolu/${pose}`}.svg`]!();
