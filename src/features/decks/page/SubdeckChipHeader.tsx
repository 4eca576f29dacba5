import type { ReactNode } from "react";
import GridIcon from "~icons/material-symbols/grid-view-outline-rounded";
import type { AnkiDeckNode } from "../../../core/db/buildDeckTree";
import type { DeckId } from "../../../core/db/ids";
import { deckDisplayName } from "../../../core/text/deckNames";
import { useText } from "../../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import type { CardQuery } from "../../browser/findCards";
import { texts } from "../texts";
import { useCardCounts } from "./useCardCounts";

interface SubdeckChipHeaderProps {
  node: AnkiDeckNode;
  /** `undefined` selects the whole deck. */
  selectedId?: DeckId;
  onSelect: (id?: DeckId) => void;
  /** Called on a long press on a subdeck. */
  onMore: (node: AnkiDeckNode) => void;
  /** The chips show how many cards match it. */
  filter: CardQuery;
  /** More controls, shown at the right. */
  children?: ReactNode;
}

/** The subdecks of a deck as chips, each with the number of cards that match the filter. */
export function SubdeckChipHeader(props: SubdeckChipHeaderProps) {
  const { node, selectedId, onSelect, onMore, filter, children } = props;
  const say = useText();
  const counts = useCardCounts(filter);
  const countOf = ({ deck }: AnkiDeckNode) => (
    <span className="tabular-nums opacity-70">{counts?.get(deck.name) ?? 0}</span>
  );
  return (
    <div className="flex items-center">
      <ChipRow label={say(texts.category)} className="mr-0 flex-1">
        <ChoiceChip icon={<GridIcon />} selected={selectedId === undefined} onTap={() => onSelect(undefined)}>
          {say(texts.all)} {countOf(node)}
        </ChoiceChip>
        {node.children.map((child) => (
          <ChoiceChip
            key={child.deck.name}
            selected={child.deck.id === selectedId}
            onTap={() => onSelect(child.deck.id)}
            // A shortcut: the page's menu has the same actions.
            onLongPress={() => onMore(child)}
          >
            {say(deckDisplayName(child.deck))} {countOf(child)}
          </ChoiceChip>
        ))}
      </ChipRow>
      {children}
    </div>
  );
}
