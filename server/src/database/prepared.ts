import type { SQL } from "drizzle-orm";
import { PgDialect } from "drizzle-orm/pg-core";
import type { Queries } from "./migrate.ts";

const dialect = new PgDialect();
const names = new Map<string, string>();

/**
 * For what every learner asks all day: the database plans such a query once for each connection, which takes longer
 * than most of them run. Its text must not change with what is asked; pass a list as one parameter.
 */
export async function prepared<Row>(db: Queries, query: SQL): Promise<Row[]> {
  const { sql, params } = dialect.sqlToQuery(query);
  const name = names.get(sql) ?? `prepared ${names.size}`;
  names.set(sql, name);
  const { rows } = (await db._.session.prepareQuery({ sql, params }, undefined, name, false).execute()) as {
    rows: Row[];
  };
  return rows;
}
