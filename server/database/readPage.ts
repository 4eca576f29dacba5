import { type QueryExecutorProvider, type SelectQueryBuilder, sql } from "kysely";

/** Pagination: returns one page of an ordered query's rows, and how many it finds in total. */
export async function readPage<Tables, From extends keyof Tables, Row>(
  database: QueryExecutorProvider,
  { page, size }: { page: number; size: number },
  query: SelectQueryBuilder<Tables, From, Row>,
) {
  const rows = await query
    .limit(size)
    .offset((page - 1) * size)
    .execute();
  const all = query.clearOrderBy().as("found");
  const counted = await sql<{ total: number }>`SELECT count(*)::int AS total FROM ${all}`.execute(database);
  return { rows, total: counted.rows[0]!.total };
}
