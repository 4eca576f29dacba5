import { type QueryExecutorProvider, type SelectQueryBuilder, sql } from "kysely";

/** One page of what an ordered query finds, and how much it finds in all. */
export async function readPage<Tables, From extends keyof Tables, Row>(
  database: QueryExecutorProvider,
  { page, size }: { page: number; size: number },
  found: SelectQueryBuilder<Tables, From, Row>,
) {
  const rows = await found
    .limit(size)
    .offset((page - 1) * size)
    .execute();
  const all = found.clearOrderBy().as("found");
  const counted = await sql<{ total: number }>`SELECT count(*)::int AS total FROM ${all}`.execute(database);
  return { rows, total: counted.rows[0]!.total };
}
