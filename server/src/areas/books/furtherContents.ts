import type { SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";

/** What units hold besides words. The area that keeps it hands this in, wherever something happens to whole units. */
export type FurtherContents = {
  moveAll(db: Queries, fromUnit: number, toUnit: number): Promise<void>;
  /** As a JSON list, for a unit of another book. */
  copyOf(unitId: SQL): SQL;
  /** `copies` has the rows (unit_id, further): where each such list goes. */
  put(db: Queries, copies: SQL): Promise<unknown>;
};
