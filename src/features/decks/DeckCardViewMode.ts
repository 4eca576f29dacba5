/** Tiles side by side, or one row below the other. */
export type DeckCardViewMode = "card" | "row";
