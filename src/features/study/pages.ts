import type { CardId, DeckId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";
import type { DailyCardItem } from "../cards/DailyCardItem";

/** Studies one deck with those below it, or, without an id, all decks. */
export const dailyCardPage = pageKey<{ deckId?: DeckId }>("dailyCard");

/** Shows cards that are not in the collection; nothing of it is stored. */
export const cardPreviewPage = pageKey<{
  title: string;
  items: readonly DailyCardItem[];
  startIndex?: number;
}>("cardPreview");

export const studyQuickGuidePage = pageKey("studyQuickGuide");

export interface CardsToHear {
  /** Whose cards they are. */
  readonly title: string;
  readonly cardIds: readonly CardId[];
  /** The index of the one to begin with. */
  readonly start?: number;
}

/** Reads a deck aloud, or some cards; without either it shows what is playing. */
export const musicPlayerPage = pageKey<{ deckId?: DeckId; cards?: CardsToHear }>("musicPlayer");

/** What is played, card by card. */
export const playlistPage = pageKey("playlist");
