import TuneIcon from "~icons/material-symbols/tune-rounded";
import { type PrimitiveAtom, useAtom } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { showNoteTypeSelector } from "../../notetypes/NoteTypeSelector";
import { notetypeCategories } from "../../notetypes/notetypeCategories";
import { cardTexts } from "../cards/cardTexts";
import type { NotetypeNotesQuery } from "./NotetypeNotesNotifier";

const all = { word: undefined, label: cardTexts.all, icon: undefined };

/** Filters the list of notes by a kind of note type, or by a single one. */
export function NotetypeKindFilterBar({ query }: { query: PrimitiveAtom<NotetypeNotesQuery> }) {
  const say = useText();
  const navigator = useNavigator();
  const [{ kind, notetypeIds }, setQuery] = useAtom(query);
  const isOneType = !kind && notetypeIds.length > 0;
  const pickNotetype = async () => {
    const notetype = await showNoteTypeSelector(navigator, { selected: notetypeIds[0] });
    if (notetype) setQuery(({ searchText }) => ({ searchText, notetypeIds: [notetype.id] }));
  };
  return (
    <ChipRow>
      {[all, ...notetypeCategories].map(({ word, label, icon }) => (
        <ChoiceChip
          key={label.en}
          icon={icon}
          selected={word === kind && !isOneType}
          onTap={() => setQuery(({ searchText }) => ({ searchText, kind: word, notetypeIds: [] }))}
        >
          {say(label)}
        </ChoiceChip>
      ))}
      <ChoiceChip icon={<TuneIcon />} selected={isOneType} onTap={pickNotetype}>
        {say(cardTexts.notesOfType)}
      </ChoiceChip>
    </ChipRow>
  );
}
