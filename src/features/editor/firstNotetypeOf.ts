import type { AnkiNotetype } from "../../core/db/AnkiNotetype";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import type { NotetypeCategory } from "../notetypes/notetypeCategories";
import { stockKindsForCategory } from "../notetypes/stockKindsForCategory";

/** The note type that a tap on a category begins with. There is none for notes of the learner's own making. */
export function firstNotetypeOf(
  { word }: Pick<NotetypeCategory, "word">,
  available: readonly AnkiNotetype[],
): AnkiNotetype | undefined {
  const kinds = stockKindsForCategory(word);
  return [...available, ...buildStockNotetypes()].find((notetype) =>
    kinds.includes(notetype.originalStockKind),
  );
}
