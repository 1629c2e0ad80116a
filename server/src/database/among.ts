import { sql, type AnyColumn } from "drizzle-orm";

/** For ids that may be many: one parameter, where `inArray` writes one for each. */
export const among = (column: AnyColumn, ids: number[]) => sql`${column} = any(${sql.param(ids)}::int[])`;
