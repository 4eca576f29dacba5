import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import { isFromSource, type NotetypeFilter } from "./NotetypeFilters";
import { isInCategory } from "./notetypeCategories";
import { notetypeDisplayName } from "./notetypeDisplayName";

interface NotetypeSearch {
  filter: NotetypeFilter;
  searchText: string;
  /** Translates to the learner's language, because the search is for the names on the screen. */
  say: (text: Text) => string;
}

/** Returns the matching note types: the learner's own, the last changed first, then the built-in ones. */
export function findNotetypes(
  notetypes: readonly AnkiNotetype[],
  { filter, searchText, say }: NotetypeSearch,
): AnkiNotetype[] {
  return notetypes
    .filter(
      (notetype) =>
        isInCategory(filter.category, notetype) &&
        isFromSource(filter.source, notetype) &&
        say(notetypeDisplayName(notetype)).toLowerCase().includes(searchText.trim().toLowerCase()),
    )
    .sort(
      (one, other) =>
        Number(one.preventDeletion) - Number(other.preventDeletion) ||
        // The simplest built-in types have the lowest ids.
        (one.preventDeletion ? one.id - other.id : 0),
    );
}
