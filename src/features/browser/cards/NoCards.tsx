import SearchOffIcon from "~icons/material-symbols/search-off-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import type { DeckId } from "../../../core/db/ids";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { cardEditorPage } from "../../editor/pages";
import { cardTexts } from "./cardTexts";

interface NoCardsProps {
  /** The deck without cards. `undefined` means the whole collection. */
  deckId?: DeckId;
  /** Whether a filter or a search may be hiding cards. */
  isFiltered: boolean;
}

/** Shown instead of an empty list of cards. */
export function NoCards({ deckId, isFiltered }: NoCardsProps) {
  const say = useText();
  const navigator = useNavigator();
  if (isFiltered)
    return (
      <EmptyState
        icon={<SearchOffIcon />}
        title={say(cardTexts.noMatchingCards)}
        body={say(cardTexts.noMatchingCardsBody)}
      />
    );
  return (
    <EmptyState
      icon={<CardsIcon />}
      title={say(deckId === undefined ? cardTexts.noCards : cardTexts.noCardsHere)}
      body={deckId === undefined && say(cardTexts.createFirstCard)}
      action={
        <Button onClick={() => navigator.push(cardEditorPage, { deckId })}>
          {say(cardTexts.createCard)}
        </Button>
      }
    />
  );
}
