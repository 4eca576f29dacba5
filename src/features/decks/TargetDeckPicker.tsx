import { useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import CreateFolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
import OpenFolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import ClosedFolderIcon from "~icons/material-symbols/folder-outline-rounded";
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { findDeckNode, flattenDeckTree } from "../../core/db/buildDeckTree";
import type { DeckId } from "../../core/db/ids";
import { useAtomValue } from "../../core/state/atom";
import { deckSeparator, isInDeckSubtree } from "../../core/text/deckNames";
import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { Row } from "../../core/ui/widgets/Row";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { DeckPickerTreeRow, PickedMark } from "./DeckPickerTreeRow";
import { deckListProvider } from "./deckListProvider";
import { texts } from "./texts";

export type DeckPickerAnswer =
  { deck: Pick<AnkiDeck, "id" | "name"> } | { createUnder: string | undefined } | { topLevel: true };

export interface TargetDeckPickerProps {
  title: Text;
  /** Asked without a deck, it is about a place at the top. */
  isSelected: (deck?: AnkiDeck) => boolean;
  /** Leaves out a deck and all below it, which cannot lie in itself. */
  without?: DeckId;
  /** What may be chosen beside a deck: a place at the top, or a new deck. */
  offer: "topLevel" | "newDeck";
  onAnswer: (answer?: DeckPickerAnswer) => void;
}

/** The deck tree, or what a search finds in it, to choose one deck from. */
export function TargetDeckPicker({ title, isSelected, without, offer, onAnswer }: TargetDeckPickerProps) {
  const say = useText();
  const [query, setQuery] = useState("");
  const { roots } = useAtomValue(deckListProvider);
  const excluded = findDeckNode(roots, without)?.deck;
  const found = flattenDeckTree(roots).filter(
    (deck) =>
      deck.name.toLowerCase().includes(query.toLowerCase()) && !(excluded && isInDeckSubtree(deck, excluded)),
  );
  const nothing = roots.length === 0 ? texts.noDecks : found.length === 0 && texts.noMatchingDecks;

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
              className="text-brand"
            />
          )}
          <IconButton icon={<CloseIcon />} label={say(texts.close)} onClick={() => onAnswer()} />
        </span>
      }
    >
      <SearchField value={query} onChange={setQuery} placeholder={say(texts.searchDecks)} />
      <div className="-mx-1 mt-3 h-[55dvh] overflow-y-auto overscroll-contain px-1">
        {offer === "topLevel" && query === "" && (
          <Row
            icon={<OpenFolderIcon />}
            title={say(texts.setTopLevel)}
            value={<PickedMark isPicked={isSelected()} />}
            chevron={false}
            onTap={() => onAnswer({ topLevel: true })}
          />
        )}
        {nothing && <p className="py-12 text-center text-md text-muted">{say(nothing)}</p>}
        {query === "" ? (
          <ul>
            {roots.map((node) => (
              <DeckPickerTreeRow
                key={node.deck.name}
                node={node}
                isSelected={isSelected}
                without={excluded}
                onPick={(deck) => onAnswer({ deck })}
                onCreateUnder={offer === "newDeck" ? (createUnder) => onAnswer({ createUnder }) : undefined}
              />
            ))}
          </ul>
        ) : (
          <div className="divide-y divide-line/60">
            {found.map((deck) => (
              <Row
                key={deck.id}
                icon={isSelected(deck) ? <ClosedFolderIcon /> : <OpenFolderIcon />}
                title={deck.name.replaceAll(deckSeparator, " • ")}
                value={<PickedMark isPicked={isSelected(deck)} />}
                chevron={false}
                onTap={() => onAnswer({ deck })}
              />
            ))}
          </div>
        )}
      </div>
    </Sheet>
  );
}
