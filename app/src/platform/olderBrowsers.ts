/** What the app uses, and older phones and the browsers inside chat apps don't have. Newer ones needn't fetch it. */
export function fillGaps() {
  const add = (to: object, name: string, value: unknown) => {
    // What the browser has itself, inherited or own, stays. Defined this way the name isn't
    // enumerable, so a for...in over an array doesn't meet it.
    if (!(name in to)) Object.defineProperty(to, name, { value, writable: true, configurable: true });
  };
  // A function and no arrow, since `this` must be the array it is called on.
  add(Array.prototype, "toSorted", function (this: unknown[], order?: (a: unknown, b: unknown) => number) {
    // Sorting works in place, so it is done on a copy.
    return Array.from(this).sort(order);
  });
  add(Array.prototype, "toReversed", function (this: unknown[]) {
    return Array.from(this).reverse();
  });
  add(Array.prototype, "with", function (this: unknown[], at: number, value: unknown) {
    const copy = Array.from(this);
    copy[at] = value;
    return copy;
  });
  const parse = (address: string, base?: string) => {
    try {
      return new URL(address, base);
    } catch {
      // A malformed address gives null instead of throwing, which canParse below relies on.
      return null;
    }
  };
  add(URL, "parse", parse);
  add(URL, "canParse", (address: string, base?: string) => parse(address, base) !== null);
  add(Response, "json", (body: unknown) => new Response(JSON.stringify(body)));
  add(AbortSignal, "timeout", (ms: number) => {
    const stop = new AbortController();
    // The reason carries the name TimeoutError, which tells running out of time from an ordinary
    // abort.
    setTimeout(() => stop.abort(new DOMException("too late", "TimeoutError")), ms);
    return stop.signal;
  });
}
