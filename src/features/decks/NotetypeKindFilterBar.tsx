import type { ReactNode } from "react";
import MaskIcon from "~icons/material-symbols/content-cut-rounded";
import CustomIcon from "~icons/material-symbols/dashboard-customize-outline-rounded";
import GridIcon from "~icons/material-symbols/grid-view-outline-rounded";
import BasicIcon from "~icons/material-symbols/help-outline-rounded";
import ChoiceIcon from "~icons/material-symbols/radio-button-checked";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import { useAtom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { useNavigator } from "../../core/ui/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { notetypeNotesQueryProvider } from "../browser/NotetypeNotesNotifier";
import { showNoteTypeSelector } from "../notetypes/NoteTypeSelector";
import { cardTexts } from "./cardTexts";

const kinds: readonly { kind?: string; label: Text; icon: ReactNode }[] = [
  { label: cardTexts.all, icon: <GridIcon aria-hidden /> },
  { kind: "basic", label: { zh: "问答", en: "Q&A" }, icon: <BasicIcon aria-hidden /> },
  { kind: "occlusion", label: { zh: "遮罩", en: "Occlusion" }, icon: <MaskIcon aria-hidden /> },
  { kind: "choice", label: { zh: "选择", en: "Choice" }, icon: <ChoiceIcon aria-hidden /> },
  { kind: "custom", label: { zh: "自定义", en: "Custom" }, icon: <CustomIcon aria-hidden /> },
];

/** Narrows note management to one kind of note, or to one note type. */
export function NotetypeKindFilterBar() {
  const say = useText();
  const navigator = useNavigator();
  const [{ kind, notetypeIds }, setQuery] = useAtom(notetypeNotesQueryProvider);
  const isOneType = !kind && notetypeIds.length > 0;
  const pickNotetype = async () => {
    const notetype = await showNoteTypeSelector(navigator, notetypeIds[0]);
    if (notetype) setQuery(({ searchText }) => ({ searchText, notetypeIds: [notetype.id] }));
  };
  return (
    <div className="-mx-4 flex gap-2 overflow-x-auto px-4 py-0.5 [scrollbar-width:none]">
      {kinds.map((choice) => (
        <ChoiceChip
          key={choice.label.en}
          icon={choice.icon}
          selected={choice.kind === kind && !isOneType}
          onTap={() => setQuery(({ searchText }) => ({ searchText, kind: choice.kind, notetypeIds: [] }))}
        >
          {say(choice.label)}
        </ChoiceChip>
      ))}
      <ChoiceChip icon={<TuneIcon aria-hidden />} selected={isOneType} onTap={pickNotetype}>
        {say(cardTexts.notesOfType)}
      </ChoiceChip>
    </div>
  );
}
