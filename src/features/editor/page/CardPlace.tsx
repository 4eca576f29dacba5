import type { ReactNode } from "react";
import DownIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import LayersIcon from "~icons/material-symbols/stacks-outline-rounded";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { useSetAtom } from "../../../core/state/atom";
import { deckDisplayName } from "../../../core/text/deckNames";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { pickTargetDeck } from "../../decks/pickDeck";
import { presetOfNotetype } from "../../notetypes/cardTypePresetFor";
import { showNoteTypeSelector } from "../../notetypes/NoteTypeSelector";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { texts } from "../texts";
import type { CardPartProps } from "./NoteField";

export interface SelectingProps extends CardPartProps {
  onSelect: (notetype: AnkiNotetype) => void;
}

/** Where the cards go, and what kind of note it is. */
export function CardPlace({ state, onChange, onSelect }: SelectingProps) {
  const say = useText();
  const navigator = useNavigator();
  const pickDeck = useSetAtom(pickTargetDeck);
  const { selectedDeck: deck, selectedNotetype: notetype } = state;
  const chooseDeck = async () => {
    const picked = await pickDeck({ selected: deck?.id });
    if (picked && picked.id !== deck?.id)
      onChange((now) => ({ ...now, selectedDeck: picked, hasChosenDeck: true }));
  };
  const chooseNotetype = async () => {
    const picked = await showNoteTypeSelector(navigator, { selected: notetype?.id });
    if (picked && picked.id !== notetype?.id) onSelect(picked);
  };
  const preset = notetype && presetOfNotetype(notetype);
  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-2.5">
      <PickerButton
        icon={<LayersIcon />}
        caption={say(texts.deck)}
        value={say(deck ? deckDisplayName(deck) : texts.selectDeck)}
        onTap={chooseDeck}
      />
      <PickerButton
        icon={preset?.icon}
        colour={preset?.accent}
        caption={say(texts.notetype)}
        value={say(notetype ? notetypeDisplayName(notetype) : texts.chooseNotetype)}
        onTap={chooseNotetype}
      />
    </div>
  );
}

interface PickerButtonProps {
  icon: ReactNode;
  colour?: string;
  caption: string;
  value: string;
  onTap: () => void;
}

function PickerButton({ icon, colour = "var(--brand-text)", caption, value, onTap }: PickerButtonProps) {
  return (
    <button
      type="button"
      aria-haspopup="dialog"
      aria-label={`${caption}: ${value}`}
      onClick={onTap}
      className="flex min-h-11 min-w-0 items-center gap-2 rounded-2xl border border-line bg-surface px-3 py-1.5 text-left transition-colors active:bg-raised"
    >
      <span className="shrink-0 text-xl" style={{ color: colour }}>
        {icon}
      </span>
      <span className="line-clamp-2 min-w-0 flex-1 font-semibold text-sm">{value}</span>
      <DownIcon className="shrink-0 text-lg text-muted" />
    </button>
  );
}
