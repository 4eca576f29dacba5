import type { ComponentType, CSSProperties, SVGProps } from "react";
import FilteredIcon from "~icons/material-symbols/auto-awesome-rounded";
import BookIcon from "~icons/material-symbols/auto-stories-rounded";
import FolderIcon from "~icons/material-symbols/folder-rounded";
import LibraryIcon from "~icons/material-symbols/library-books-rounded";
import MenuBookIcon from "~icons/material-symbols/menu-book-rounded";
import MindIcon from "~icons/material-symbols/psychology-rounded";
import SchoolIcon from "~icons/material-symbols/school-rounded";
import MedalIcon from "~icons/material-symbols/workspace-premium-rounded";
import { flattenDeckTree } from "../../core/db/buildDeckTree";
import { type DeckId, defaultDeckId } from "../../core/db/ids";
import { atom, useAtomValue } from "../../core/state/atom";
import { classes } from "../../core/ui/classes";
import { deckListProvider } from "./deckListProvider";
import { topDecks } from "./topDecks";

const accents = [
  { Icon: MenuBookIcon, colour: "#6366f1" },
  { Icon: BookIcon, colour: "#059669" },
  { Icon: SchoolIcon, colour: "#d97706" },
  { Icon: LibraryIcon, colour: "#9333ea" },
  { Icon: MedalIcon, colour: "#2563eb" },
  { Icon: MindIcon, colour: "#e11d48" },
] as const;
const defaultAccent = { Icon: FolderIcon, colour: "#6366f1" };
const filteredAccent = { Icon: FilteredIcon, colour: "#0d9488" };

const positions = atom(
  (get) =>
    new Map(topDecks(flattenDeckTree(get(deckListProvider).roots)).map(({ id }, index) => [id, index])),
);

interface DeckAccent {
  readonly Icon: ComponentType<SVGProps<SVGSVGElement>>;
  readonly tile: CSSProperties;
  readonly text: CSSProperties;
  readonly bar: CSSProperties;
}

/**
 * The icon and colours by which a deck is recognised, wherever it is shown: by its place among the top-level decks. Mixed
 * with the theme's, so that they read well on each.
 */
export function useDeckAccent(id: DeckId): DeckAccent {
  const position = useAtomValue(positions).get(id);
  const { Icon, colour } =
    position !== undefined
      ? accents[position % accents.length]!
      : id === defaultDeckId
        ? defaultAccent
        : filteredAccent;
  return {
    Icon,
    tile: { backgroundColor: `color-mix(in srgb, ${colour} 14%, var(--surface))` },
    text: { color: `color-mix(in srgb, ${colour} 68%, var(--ink))` },
    bar: { backgroundColor: colour },
  };
}

/** A deck's icon on its colour. Its class says how large. */
export function DeckFace({ id, className }: { id: DeckId; className: string }) {
  const { Icon, tile, text } = useDeckAccent(id);
  return (
    <span
      aria-hidden
      className={classes("flex shrink-0 items-center justify-center", className)}
      style={{ ...tile, ...text }}
    >
      <Icon />
    </span>
  );
}
