import type { CardId, DeckId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";
import type { DailyCardItem } from "../cards/DailyCardItem";

/** Studies a deck with its subdecks or, without an id, all decks. */
export const dailyCardPage = pageKey<{ deckId?: DeckId }>("dailyCard");

/** Shows cards that are not in the collection. Nothing is stored. */
export const cardPreviewPage = pageKey<{
  title: string;
  items: readonly DailyCardItem[];
  startIndex?: number;
}>("cardPreview");

export const studyQuickGuidePage = pageKey("studyQuickGuide");

export interface CardsToHear {
  /** The name of the deck or list. */
  readonly title: string;
  readonly cardIds: readonly CardId[];
  /** The index of the first card to play. Defaults to 0. */
  readonly start?: number;
}

/** Reads a deck or a list of cards aloud. Without either, shows what is playing. */
export const musicPlayerPage = pageKey<{ deckId?: DeckId; cards?: CardsToHear }>("musicPlayer");

/** Lists the cards of the player. */
export const playlistPage = pageKey("playlist");
