/**
 * How usual a letter is after the (up to five) letters before it. A misspelled word is only a little less likely than a
 * right one, so it comes out as it was written.
 */
export type Habits = {
  /** Contexts in order of their length. For each: which symbols have followed it, one bit each. */
  followers: Uint32Array;
  /** The first of its followers in `chances`, and the context that its first follower makes longer. */
  first: Uint32Array;
  longer: Uint32Array;
  /** Logarithms. */
  chances: Float32Array;
};

/** The edge of a word is the first symbol. */
const symbols = "$abcdefghijklmnopqrstuvwxyz'-";
const longest = 5;
/** So often anything follows anything: a slip must be able to pass. */
const slips = 0.1;

const bitsIn = (mask: number) => {
  let count = 0;
  for (let rest = mask; rest; rest &= rest - 1) count++;
  return count;
};
/** Nothing follows the end of a word; a word begins after its edge. */
const goesOn = (mask: number, isRoot: boolean) => bitsIn(isRoot ? mask : mask & ~1);

export function readHabits(followers: Uint32Array, chances: Float32Array): Habits {
  const first = new Uint32Array(followers.length);
  const longer = new Uint32Array(followers.length);
  let [chance, next, levelEnd, length] = [0, 1, 1, 0];
  followers.forEach((mask, context) => {
    if (context === levelEnd) {
      levelEnd = next;
      length++;
    }
    first[context] = chance;
    longer[context] = next;
    chance += bitsIn(mask);
    if (length < longest) next += goesOn(mask, !context);
  });
  return { followers, first, longer, chances };
}

/** Answers how likely `letter` ("" for the word's end) is after `text`, as a logarithm. */
export function habitReader({ followers, first, longer, chances }: Habits) {
  const known = new Map<string, number>();
  const rest = new Map<number, number>();
  const has = (context: number, symbol: number) => Boolean(followers[context]! & (1 << symbol));
  const before = (context: number, symbol: number) => followers[context]! & ((1 << symbol) - 1);

  function find(text: readonly number[]) {
    let context = 0;
    for (const symbol of text) {
      if (!has(context, symbol)) return undefined;
      context = longer[context]! + goesOn(before(context, symbol), !context);
    }
    return context;
  }

  function chance(text: readonly number[], symbol: number): number {
    const context = find(text);
    if (context !== undefined && has(context, symbol))
      return chances[first[context]! + bitsIn(before(context, symbol))]!;
    if (!text.length) return Math.log(1e-6);
    const shorter = chance(text.slice(1), symbol);
    return context === undefined ? shorter : left(context, text) + shorter;
  }

  /** What a context leaves to symbols that never followed it, as a share of what the shorter context gives them. */
  function left(context: number, text: readonly number[]) {
    const found = rest.get(context);
    if (found !== undefined) return found;
    let [here, shorter] = [1, 1];
    for (let symbol = 0; symbol < symbols.length; symbol++) {
      if (!has(context, symbol)) continue;
      here -= Math.exp(chance(text, symbol));
      shorter -= Math.exp(chance(text.slice(1), symbol));
    }
    const share = Math.log(Math.max(here, 1e-4) / Math.max(shorter, 1e-4));
    rest.set(context, share);
    return share;
  }

  return (text: string, letter: string) => {
    const context = `$${text}`.slice(-longest).toLowerCase();
    const key = context + letter.toLowerCase();
    let found = known.get(letter ? key : `${key}$`);
    if (found === undefined) {
      const codes = [...context].map((one) => symbols.indexOf(one));
      const usual = Math.exp(chance(codes, letter ? symbols.indexOf(letter.toLowerCase()) : 0));
      found = Math.log((1 - slips) * usual + slips / symbols.length);
      known.set(letter ? key : `${key}$`, found);
    }
    return found;
  };
}
