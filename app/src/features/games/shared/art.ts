/**
 * Turns the name of a game picture into the address of its SVG, looked up in a table of files
 * gathered at build time.
 */
type Region = "forest" | "candy" | "stars";
export type GamePicture =
  | "victory"
  | "defeat"
  | `flame-${1 | 2 | 3}`
  | `crown-${1 | 2 | 3}`
  | "card-back"
  | "hit"
  | "heart"
  | `${Region}${"" | "-night"}`;

/**
 * Eager, so that the lookup needs no await.
 */
const files = import.meta.glob<string>("../../../../art/games/*.svg", {
  query: "?url&no-inline",
  import: "default",
  eager: true,
});

export const gamePicture = (name: GamePicture) => files[`../../../../art/games/${name}.svg`]!;

/** A chain catches fire, and the fire grows. */
export const flameOf = (streak: number) => gamePicture(streak < 4 ? "flame-1" : streak < 7 ? "flame-2" : "flame-3");
