import type { ReactNode } from "react";
import FilteredIcon from "~icons/material-symbols/auto-awesome-rounded";
import FolderIcon from "~icons/material-symbols/folder-rounded";
import CardsIcon from "~icons/material-symbols/style-rounded";
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { defaultDeckId } from "../../core/db/ids";
import type { Text } from "../../core/text/Text";
import { texts } from "./texts";

interface DeckKind {
  readonly label: Text;
  readonly icon: ReactNode;
  /** The class of its coloured area; what stands on it is white. */
  readonly accent: string;
}

const kinds = {
  default: { label: texts.defaultKind, icon: <FolderIcon />, accent: "bg-brand" },
  filtered: { label: texts.filteredKind, icon: <FilteredIcon />, accent: "bg-[#0d9488]" },
  normal: { label: texts.deckKind, icon: <CardsIcon />, accent: "bg-[#2563eb]" },
} satisfies Record<string, DeckKind>;

export function deckKind({ id, dyn }: Pick<AnkiDeck, "id" | "dyn">): DeckKind {
  if (id === defaultDeckId) return kinds.default;
  return dyn === 1 ? kinds.filtered : kinds.normal;
}
