import type { AnkiNotetype } from "./AnkiNotetype";

/** What most templates call the first two fields: these answer to such names unless another field has them. */
const usualNames = [
  ["Text", "Front"],
  ["Back Extra", "Back"],
];

/** The fields of a note type by the names under which its templates find them. */
export function fieldPositions({ flds }: Pick<AnkiNotetype, "flds">): ReadonlyMap<string, number> {
  const positions = new Map(flds.map(({ name }, position) => [name, position]));
  for (const [position, names] of usualNames.entries())
    for (const name of names) if (!positions.has(name)) positions.set(name, position);
  return positions;
}
