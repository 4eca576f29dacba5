import { useState } from "react";
import PickedIcon from "~icons/material-symbols/check-circle-rounded";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import CircleIcon from "~icons/material-symbols/circle-outline";
import CreateFolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import type { AnkiDeckNode } from "../../core/db/buildDeckTree";
import { deckDisplayName } from "../../core/text/deckNames";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { texts } from "./texts";

interface DeckPickerTreeRowProps {
  node: AnkiDeckNode;
  isSelected: (deck: AnkiDeck) => boolean;
  without?: AnkiDeck;
  onPick: (deck: AnkiDeck) => void;
  /** Without it, no deck can be added here. */
  onCreateUnder?: (name: string) => void;
  depth?: number;
}

/** One deck of the picker, with the decks below it to unfold. */
export function DeckPickerTreeRow({ depth = 0, ...props }: DeckPickerTreeRowProps) {
  const { node, isSelected, without, onPick, onCreateUnder } = props;
  const { deck } = node;
  const say = useText();
  const [isExpanded, setExpanded] = useState(node.isExpanded);
  if (deck.id === without?.id) return null;
  const name = say(deckDisplayName(deck));
  const isPicked = isSelected(deck);
  return (
    <li>
      <div
        className={classes(
          "mb-1 flex items-center rounded-2xl transition-colors",
          isPicked && "bg-brand-soft",
        )}
        style={{ marginLeft: `${depth}rem` }}
      >
        {node.children.length > 0 ? (
          <IconButton
            icon={<ChevronIcon className={classes("transition-transform", isExpanded && "rotate-90")} />}
            label={say((isExpanded ? texts.hideSubdecks : texts.showSubdecks)(name))}
            aria-expanded={isExpanded}
            onClick={() => setExpanded(!isExpanded)}
            className="text-muted"
          />
        ) : (
          <span aria-hidden className="flex w-11 shrink-0 justify-center text-lg text-muted/60">
            <CardsIcon />
          </span>
        )}
        <button
          type="button"
          aria-pressed={isPicked}
          onClick={() => onPick(deck)}
          className="flex min-h-11 min-w-0 flex-1 items-center gap-2 py-1 pr-3 text-left"
        >
          <span
            className={classes("min-w-0 flex-1 text-md", isPicked ? "font-bold text-brand" : "font-semibold")}
          >
            {name}
          </span>
          <PickedMark isPicked={isPicked} />
        </button>
        {onCreateUnder && (
          <IconButton
            icon={<CreateFolderIcon />}
            label={say(texts.addSubdeckTo(name))}
            onClick={() => onCreateUnder(deck.name)}
            className="text-muted text-xl"
          />
        )}
      </div>
      {isExpanded && node.children.length > 0 && (
        <ul>
          {node.children.map((child) => (
            <DeckPickerTreeRow key={child.deck.name} {...props} node={child} depth={depth + 1} />
          ))}
        </ul>
      )}
    </li>
  );
}

export function PickedMark({ isPicked }: { isPicked: boolean }) {
  return isPicked ? (
    <PickedIcon aria-hidden className="shrink-0 text-brand text-xl" />
  ) : (
    <CircleIcon aria-hidden className="shrink-0 text-line text-xl" />
  );
}
