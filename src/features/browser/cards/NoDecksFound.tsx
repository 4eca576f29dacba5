import SearchOffIcon from "~icons/material-symbols/search-off-rounded";
import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { deckSearchText } from "../../decks/deckListProvider";
import { texts as deckTexts } from "../../decks/texts";
import { countCards } from "../findCards";
import { cardTexts } from "./cardTexts";
import { myCardsFilter } from "./MyCardsNotifier";
import { myCardsViewModeProvider } from "./myCardsViewModeProvider";

const foundCards = loaded((get) => {
  get(collectionChangeCounter);
  return countCards(get(appDatabaseProvider), { searchText: get(deckSearchText) });
});

/** Shown if no deck's name matches the search. Offers to show the cards that match it. */
export function NoDecksFound() {
  const say = useText();
  const { data: count = 0 } = useAtomValue(foundCards);
  const setFilter = useSetAtom(myCardsFilter);
  const setViewMode = useSetAtom(myCardsViewModeProvider);
  const showCards = () => {
    setFilter({});
    setViewMode("all");
  };
  return (
    <EmptyState
      icon={<SearchOffIcon />}
      title={say(deckTexts.noMatchingDecks)}
      body={count > 0 && say(cardTexts.foundAmongCards(count))}
      action={count > 0 && <Button onClick={showCards}>{say(cardTexts.showFoundCards)}</Button>}
    />
  );
}
