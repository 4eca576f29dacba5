import AddIcon from "~icons/material-symbols/add-circle-outline-rounded";
import DeckIcon from "~icons/material-symbols/menu-book-rounded";
import MoreIcon from "~icons/material-symbols/unfold-more-rounded";
import { useText } from "../../../core/ui/useText";
import type { BattleDeck } from "../match/battleDeckSelection";
import { texts } from "../texts";

/** The selected deck. A tap opens the list of decks. */
export function BattleDeckChip({ deck, onTap }: { deck: BattleDeck | undefined; onTap: () => void }) {
  const say = useText();
  return (
    <button
      type="button"
      onClick={onTap}
      className="relative flex min-h-9 min-w-0 max-w-48 items-center gap-1.5 rounded-full border border-line bg-surface px-3 font-semibold text-sm transition duration-150 after:absolute after:inset-x-0 after:-inset-y-1 active:scale-97"
    >
      <span className="shrink-0 text-brand text-lg">{deck ? <DeckIcon /> : <AddIcon />}</span>
      <span className="truncate">{deck ? deck.title : say(texts.chooseDeck)}</span>
      <MoreIcon className="-mr-1 shrink-0 text-base text-muted" />
    </button>
  );
}
