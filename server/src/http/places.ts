/**
 * So many of one asker's calls are worked on at once; the others wait in line, behind nobody but herself. So she never
 * holds all connections to the database, nor the memory of a hundred long lists.
 */
export class Places {
  private readonly taken = new Map<string, number>();
  private readonly waiting = new Map<string, (() => void)[]>();
  private readonly mostOf: (asker: string) => number;
  constructor(mostOf: (asker: string) => number) {
    this.mostOf = mostOf;
  }

  /** Resolves when it is her turn, with what gives the place back. */
  async take(asker: string) {
    const taken = this.taken.get(asker) ?? 0;
    if (taken < this.mostOf(asker)) this.taken.set(asker, taken + 1);
    else
      await new Promise<void>((turn) => {
        const line = this.waiting.get(asker);
        if (line) line.push(turn);
        else this.waiting.set(asker, [turn]);
      });
    let given = false;
    return () => {
      if (given) return;
      given = true;
      this.leave(asker);
    };
  }

  private leave(asker: string) {
    const line = this.waiting.get(asker);
    const next = line?.shift();
    if (line && !line.length) this.waiting.delete(asker);
    if (next) return next();
    const taken = this.taken.get(asker)! - 1;
    if (taken) this.taken.set(asker, taken);
    else this.taken.delete(asker);
  }
}
