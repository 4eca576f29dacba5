import type { AnkiDeck } from "../../core/db/AnkiDeck";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { dailyCardPage } from "../study/pages";
import { ensureDeck } from "./deckActions";
import { deckCardListPage } from "./pages";

function withStoredDeck(open: (navigator: Navigator, deckId: DeckId) => Promise<void>) {
  return atom(null, async (get, set, deck: Pick<AnkiDeck, "id" | "name">) => {
    const id = await set(ensureDeck, deck);
    if (id.ok) await open(get(navigatorProvider), id.value);
    else AppToast.error(id.error);
  });
}

export const openDeck = withStoredDeck((navigator, deckId) => navigator.push(deckCardListPage, { deckId }));
export const studyDeck = withStoredDeck((navigator, deckId) => navigator.push(dailyCardPage, { deckId }));
