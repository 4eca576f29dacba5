import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { DeckId } from "../../core/db/ids";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { myMarketDecks } from "../../core/net/contract/market";
import { atom } from "../../core/state/atom";
import { type Loaded, loaded } from "../../core/state/loaded";
import type { Text } from "../../core/text/Text";
import { masteredProvider } from "../decks/masteredProvider";
import type { DeckDue } from "../study/schedule/deckDue";
import { type MarketDeck, readMarketDeck } from "./MarketDeck";
import { installation } from "./installLibrary";
import { texts } from "./texts";

export interface MyCourseEntry {
  readonly deck: MarketDeck;
  /** On this phone; none where it has not been installed here. */
  readonly deckId?: DeckId;
}
