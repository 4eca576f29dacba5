import LayersIcon from "~icons/material-symbols/stacks-outline-rounded";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { useSetAtom } from "../../../core/state/atom";
import { deckDisplayName, withDeckAbove } from "../../../core/text/deckNames";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { PickerButton } from "../../../core/ui/widgets/PickerButton";
import { pickTargetDeck } from "../../decks/pickDeck";
import { presetOfNotetype } from "../../notetypes/cardTypePresetFor";
import { showNoteTypeSelector } from "../../notetypes/NoteTypeSelector";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { texts } from "../texts";
import type { CardPartProps } from "./NoteField";

export interface SelectingProps extends CardPartProps {
  onSelect: (notetype: AnkiNotetype) => void;
}

/** Selects the deck and the note type. */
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
    <div className="grid grid-cols-[repeat(auto-fit,minmax(7.25rem,1fr))] gap-2.5">
      <PickerButton
        icon={<LayersIcon />}
        caption={say(withDeckAbove(texts.deck, deck?.name ?? ""))}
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
