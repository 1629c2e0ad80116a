/** What sounds for longer than a word: a film in its page, the player behind the lock screen, a pop-up's video. */
export type OpenPlayer = {
  /** For good: the learner has turned to something else. */
  pause: () => void;
  /** Somebody else must be heard for a moment, and after that `goOn` plays again, unless it was paused meanwhile. */
  giveWay: () => void;
  goOn: () => void;
};

const open = new Set<OpenPlayer>();

/** Every player stands in this list as long as it can sound. Answers with how to leave it. */
export function joinPlayers(player: OpenPlayer) {
  open.add(player);
  return () => void open.delete(player);
}

/** For a page that asks something and has no key for what plays: nobody can think while a film talks. */
export const pauseAll = () => open.forEach((player) => player.pause());

/** For a player that begins: two films never talk at once. */
export function pauseOthers(player: OpenPlayer) {
  for (const other of open) if (other !== player) other.pause();
}

let guests = 0;
let ending: ReturnType<typeof setTimeout> | undefined;
/** Somebody speaks or listens just now, such as an open word card. */
export const isRoomMade = () => guests > 0;
/** A word is often followed by its meaning. */
const betweenGuestsMs = 300;

/**
 * For whoever speaks a few words, or listens to the learner: all that was playing waits, and goes on when the last guest
 * has finished. Its owner hears of it as of a call that came in.
 */
export function makeRoom() {
  clearTimeout(ending);
  guests++;
  for (const player of open) player.giveWay();
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    if (--guests === 0) ending = setTimeout(() => open.forEach((player) => player.goOn()), betweenGuestsMs);
  };
}
