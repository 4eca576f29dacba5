import type { SqlValue } from "../../core/db/engine/SqliteConnection";

/** A condition of a query, with the values of its parameters. */
export type Condition = readonly [sql: string, ...values: SqlValue[]];

export const allOf = (conditions: readonly Condition[]): { sql: string; params: SqlValue[] } => ({
  sql: conditions.map(([sql]) => sql).join(" AND ") || "1",
  params: conditions.flatMap(([, ...values]) => values),
});

/** On rows of `notes`. The sort field is the first field again, without the tags that may break its words. */
export function holdsText(text: string): Condition {
  const patterns = spellingsOf(text).map((spelling) => `%${spelling}%`);
  return [
    `(${patterns.map(() => "notes.flds LIKE ? OR notes.sfld LIKE ?").join(" OR ")})`,
    ...patterns.flatMap((pattern) => [pattern, pattern]),
  ];
}

/**
 * How a note may write what is looked for. LIKE takes A and a for the same letter, but no others: Übung has to be asked for
 * beside übung. And fields are HTML, where a "<" is `&lt;`, and a "::" in a blank `:&#58;`.
 */
function spellingsOf(text: string): string[] {
  const lower = text.toLowerCase();
  const cases = [text, lower, lower.charAt(0).toUpperCase() + lower.slice(1), text.toUpperCase()];
  const spellings = cases.flatMap((spelling) => {
    const escaped = spelling.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
    return [spelling, escaped, escaped.replaceAll(">", "&gt;"), escaped.replaceAll("::", ":&#58;")];
  });
  const seenByLike = (spelling: string) => spelling.replace(/[A-Z]/g, (letter) => letter.toLowerCase());
  return [...new Set(spellings.map(seenByLike))];
}
