import type { DeckId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";
import type { DailyCardItem } from "./card/DailyCardItem";

/** Studies one deck with those below it, or, without an id, all decks. */
export const dailyCardPage = pageKey<{ deckId?: DeckId }>("dailyCard");

/** Shows cards that are not in the collection; nothing of it is stored. */
export const cardPreviewPage = pageKey<{
  title: string;
  items: readonly DailyCardItem[];
  startIndex?: number;
}>("cardPreview");

export const studyQuickGuidePage = pageKey("studyQuickGuide");

/** Reads the cards of a deck aloud; without one it shows what is playing. */
export const musicPlayerPage = pageKey<{ deckId?: DeckId }>("musicPlayer");

/** What is played, card by card. */
export const playlistPage = pageKey("playlist");
