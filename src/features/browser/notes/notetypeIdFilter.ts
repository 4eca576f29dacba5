import type { NotetypeId } from "../../../core/db/ids";
import { type AnkiNotetype, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockKindsForCategory } from "../../notetypes/stockKindsForCategory";

export interface NotetypeFilter {
  /** "basic", "cloze", "occlusion", "choice" and so on, or "custom". */
  readonly kind?: string;
  /** Ignored if `kind` is given. */
  readonly notetypeIds: readonly NotetypeId[];
}

/** Returns the note types that match a filter. `undefined` means all of them, an empty list none. */
export function notetypeIdFilter(
  { kind, notetypeIds }: NotetypeFilter,
  notetypes: readonly AnkiNotetype[],
): readonly NotetypeId[] | undefined {
  if (!kind) return notetypeIds.length > 0 ? notetypeIds : undefined;
  const kinds = kind === "custom" ? [StockKind.none] : stockKindsForCategory(kind);
  return notetypes
    .filter((notetype) => kinds.includes(notetype.originalStockKind as never))
    .map((notetype) => notetype.id);
}
