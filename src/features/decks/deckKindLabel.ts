import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { defaultDeckId } from "../../core/db/ids";
import type { Text } from "../../core/text/Text";
import { texts } from "./texts";

export function deckKindLabel({ id, dyn }: Pick<AnkiDeck, "id" | "dyn">): Text {
  if (id === defaultDeckId) return texts.defaultKind;
  return dyn === 1 ? texts.filteredKind : texts.deckKind;
}
