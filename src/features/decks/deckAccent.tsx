import type { ComponentType, CSSProperties, SVGProps } from "react";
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
import { deckListProvider, deckLooks } from "./deckListProvider";

/** None is red, the colour of the rating "forgot". */
const accents = [
  { Icon: MenuBookIcon, colour: "#6366f1" },
  { Icon: BookIcon, colour: "#059669" },
  { Icon: SchoolIcon, colour: "#d97706" },
  { Icon: LibraryIcon, colour: "#9333ea" },
  { Icon: MedalIcon, colour: "#2563eb" },
  { Icon: MindIcon, colour: "#0891b2" },
] as const;
const defaultAccent = { Icon: FolderIcon, colour: "#6366f1" };

/** The look of every deck. Subdecks without their own have that of their top-level deck. */
const looks = atom((get) => {
  const ownLooks = get(deckLooks);
  return new Map(
    get(deckListProvider).roots.flatMap((root) =>
      flattenDeckTree([root]).map(({ id }) => [id, ownLooks.get(id) ?? ownLooks.get(root.deck.id)]),
    ),
  );
});

interface DeckAccent {
  readonly Icon: ComponentType<SVGProps<SVGSVGElement>>;
  /** The deck's picture, shown instead of the icon. */
  readonly cover?: string | null;
  readonly tile: CSSProperties;
  readonly text: CSSProperties;
  readonly bar: CSSProperties;
}

/**
 * The icon and colours of a deck, the same on all pages. The colours are mixed with the theme's, so that text
 * stays legible. With a picture, the theme's own colours are used.
 */
export function useDeckAccent(id: DeckId): DeckAccent {
  const { face, cover } = useAtomValue(looks).get(id) ?? {};
  const { Icon, colour } = id === defaultDeckId ? defaultAccent : accents.at((face ?? id) % accents.length)!;
  if (cover)
    return {
      Icon,
      cover,
      tile: { backgroundColor: "var(--brand-soft)" },
      text: { color: "var(--brand-text)" },
      bar: { backgroundColor: "var(--brand)" },
    };
  return {
    Icon,
    tile: { backgroundColor: `color-mix(in srgb, ${colour} 14%, var(--surface))` },
    text: { color: `color-mix(in srgb, ${colour} 62%, var(--ink))` },
    bar: { backgroundColor: colour },
  };
}

/** The deck's picture, or its icon on a coloured tile. `className` sets the size. */
export function DeckFace({ id, className }: { id: DeckId; className: string }) {
  const { Icon, cover, tile, text } = useDeckAccent(id);
  return (
    <span
      aria-hidden
      className={classes("flex shrink-0 items-center justify-center overflow-hidden", className)}
      style={{ ...tile, ...text }}
    >
      {cover ? <img src={cover} alt="" className="size-full object-cover" /> : <Icon />}
    </span>
  );
}
