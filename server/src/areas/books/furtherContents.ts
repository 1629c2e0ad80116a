import type { Queries } from "../../database/migrate.ts";

/** What units hold besides words. The area that keeps it hands this in, wherever something happens to whole units. */
export type FurtherContents = {
  moveAll(db: Queries, fromUnit: number, toUnit: number): Promise<void>;
  /** As plain data, for a unit of another book. */
  copyOf(db: Queries, unitId: number): Promise<unknown[]>;
  put(db: Queries, unitId: number, copy: unknown[]): Promise<void>;
};
