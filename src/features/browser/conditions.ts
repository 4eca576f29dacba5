import type { SqlValue } from "../../core/db/engine/SqliteConnection";

/** An SQL condition with the values of its parameters. */
export type Condition = readonly [sql: string, ...values: SqlValue[]];

export const joinConditions = (conditions: readonly Condition[]): { sql: string; params: SqlValue[] } => ({
  sql: conditions.map(([sql]) => sql).join(" AND ") || "1",
  params: conditions.flatMap(([, ...values]) => values),
});

/** Finds a text in `notes`. HTML tags may split a word in `flds`, but not in `sfld` (one field as text). */
export function textCondition(text: string): Condition {
  const patterns = spellingsOf(text).map((spelling) => `%${spelling}%`);
  return [
    `(${patterns.map(() => "notes.flds LIKE ? OR notes.sfld LIKE ?").join(" OR ")})`,
    ...patterns.flatMap((pattern) => [pattern, pattern]),
  ];
}

/**
 * The ways in which a field may contain a text. `LIKE` ignores case only for the letters A to Z, so "Übung"
 * and "übung" are searched separately. Fields are HTML, where `<` is `&lt;`, and `::` within a blank is
 * `:&#58;`.
 */
function spellingsOf(text: string): string[] {
  const lower = text.toLowerCase();
  const cases = [text, lower, lower.charAt(0).toUpperCase() + lower.slice(1), text.toUpperCase()];
  const spellings = cases.flatMap((spelling) => {
    const escaped = spelling.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
    return [spelling, escaped, escaped.replaceAll(">", "&gt;"), escaped.replaceAll("::", ":&#58;")];
  });
  const asciiLowerCase = (spelling: string) => spelling.replace(/[A-Z]/g, (letter) => letter.toLowerCase());
  return [...new Set(spellings.map(asciiLowerCase))];
}
