import type { AnkiNotetype } from "./AnkiNotetype";

/** Aliases: templates may call the first two fields by these names, unless another field has that name. */
const usualNames = [
  ["Text", "Front"],
  ["Back Extra", "Back"],
];

/** Maps the names that templates use to field positions. */
export function fieldPositions({ flds }: Pick<AnkiNotetype, "flds">): ReadonlyMap<string, number> {
  const positions = new Map(flds.map(({ name }, position) => [name, position]));
  for (const [position, names] of usualNames.entries())
    for (const name of names) if (!positions.has(name)) positions.set(name, position);
  return positions;
}
