import { useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import CreateFolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
import TopIcon from "~icons/material-symbols/vertical-align-top-rounded";
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { type AnkiDeckNode, deckRows, findDeckNode } from "../../core/db/buildDeckTree";
import type { DeckId } from "../../core/db/ids";
import { useAtomValue } from "../../core/state/atom";
import { deckDisplayName, deckPath, isInDeckSubtree } from "../../core/text/deckNames";
import type { Text } from "../../core/text/Text";
import { commonTexts } from "../../core/ui/commonTexts";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { VirtualList } from "../../core/ui/widgets/VirtualList";
import { DeckPickerTreeRow } from "./DeckPickerTreeRow";
import { DeckFace } from "./deckAccent";
import { deckListProvider } from "./deckListProvider";
import { texts } from "./texts";
import { useToggledNames } from "./useToggledNames";

export type DeckPickerAnswer =
  { deck: Pick<AnkiDeck, "id" | "name"> } | { createUnder: string | undefined } | { topLevel: true };

export interface TargetDeckPickerProps {
  title: Text;
  /** Without a deck, it asks about the top level. */
  isSelected: (deck?: AnkiDeck) => boolean;
  /** Hides a deck with its subdecks, since a deck cannot be moved into itself. */
  excludedId?: DeckId;
  /** What can be chosen besides a deck: the top level, or a new deck. */
  offer: "topLevel" | "newDeck";
  onAnswer: (answer?: DeckPickerAnswer) => void;
}

/** Lets the learner choose a deck from the tree, or from the results of a search. */
export function TargetDeckPicker({ title, isSelected, excludedId, offer, onAnswer }: TargetDeckPickerProps) {
  const say = useText();
  const [query, setQuery] = useState("");
  const [toggledNames, toggle] = useToggledNames();
  const { roots } = useAtomValue(deckListProvider);
  const excluded = findDeckNode(roots, excludedId)?.deck;
  const isOffered = ({ deck }: AnkiDeckNode) => !(excluded && isInDeckSubtree(deck, excluded));
  const isUnfolded = ({ deck, isExpanded }: AnkiDeckNode) => isExpanded !== toggledNames.has(deck.name);
  const isSearch = query !== "";
  const isFound = ({ name }: AnkiDeck) =>
    [name, say(deckPath(name))].some((text) => text.toLowerCase().includes(query.trim().toLowerCase()));
  const rows = isSearch
    ? deckRows(roots).filter(({ node }) => isFound(node.deck))
    : deckRows(roots, isUnfolded);
  const offeredRows = rows.filter(({ node }) => isOffered(node));
  // Scrolls to the selected deck. If it was just created, the list loads it a moment later.
  const selectedRow = offeredRows.findIndex(({ node }) => isSelected(node.deck));
  const [startIndex, setStartIndex] = useState(selectedRow);
  if (startIndex < 0 && selectedRow >= 0) setStartIndex(selectedRow);

  return (
    <Sheet
      title={
        <span className="flex items-center">
          <span className="flex-1">{say(title)}</span>
          {offer === "newDeck" && (
            <IconButton
              icon={<CreateFolderIcon />}
              label={say(texts.createTopLevelDeck)}
              onClick={() => onAnswer({ createUnder: undefined })}
            />
          )}
          <IconButton icon={<CloseIcon />} label={say(commonTexts.close)} onClick={() => onAnswer()} />
        </span>
      }
    >
      <SearchField value={query} onChange={setQuery} placeholder={say(texts.searchDecks)} />
      <div className="-mx-1 mt-3 h-[55dvh] overflow-y-auto overscroll-y-contain px-1">
        {offer === "topLevel" && !isSearch && (
          <DeckPickerTreeRow
            icon={<TopIcon aria-hidden className="w-8 shrink-0 text-muted text-xl" />}
            name={say(texts.setTopLevel)}
            isPicked={isSelected()}
            onPick={() => onAnswer({ topLevel: true })}
          />
        )}
        {offeredRows.length === 0 && (
          <p className="py-12 text-center text-sm text-muted">
            {say(isSearch ? texts.noMatchingDecks : texts.noDecks)}
          </p>
        )}
        <VirtualList
          key={`${startIndex}`}
          startIndex={Math.max(startIndex, 0)}
          items={offeredRows}
          query={query}
          keyOf={({ node }) => node.deck.name}
          estimatedHeight={44}
          gap={4}
        >
          {({ node, depth }) => (
            <DeckPickerTreeRow
              icon={<DeckFace id={node.deck.id} className="size-8 rounded-lg text-lg" />}
              name={say(isSearch ? deckPath(node.deck.name) : deckDisplayName(node.deck))}
              depth={isSearch ? 0 : depth}
              isPicked={isSelected(node.deck)}
              onPick={() => onAnswer({ deck: node.deck })}
              isExpanded={isUnfolded(node)}
              onToggle={!isSearch && node.children.some(isOffered) ? () => toggle(node.deck.name) : undefined}
              onCreateUnder={
                offer === "newDeck" ? () => onAnswer({ createUnder: node.deck.name }) : undefined
              }
            />
          )}
        </VirtualList>
      </div>
    </Sheet>
  );
}
