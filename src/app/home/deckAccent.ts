import type { CSSProperties } from "react";
import BookIcon from "~icons/material-symbols/auto-stories-rounded";
import LibraryIcon from "~icons/material-symbols/library-books-rounded";
import MenuBookIcon from "~icons/material-symbols/menu-book-rounded";
import MindIcon from "~icons/material-symbols/psychology-rounded";
import SchoolIcon from "~icons/material-symbols/school-rounded";
import MedalIcon from "~icons/material-symbols/workspace-premium-rounded";

const accents = [
  { Icon: MenuBookIcon, colour: "#6366f1" },
  { Icon: BookIcon, colour: "#059669" },
  { Icon: SchoolIcon, colour: "#d97706" },
  { Icon: LibraryIcon, colour: "#9333ea" },
  { Icon: MedalIcon, colour: "#2563eb" },
  { Icon: MindIcon, colour: "#e11d48" },
] as const;

/** The icon and colours by which a deck is recognised. Mixed with the theme's, so that they read well on each. */
export function deckAccent(position: number) {
  const { Icon, colour } = accents[position % accents.length] ?? accents[0];
  const tile: CSSProperties = { backgroundColor: `color-mix(in srgb, ${colour} 14%, var(--surface))` };
  const text: CSSProperties = { color: `color-mix(in srgb, ${colour} 68%, var(--ink))` };
  const bar: CSSProperties = { backgroundColor: colour };
  return { Icon, tile, text, bar };
}
