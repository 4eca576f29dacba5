import { useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../core/db/notetypes/notetypeListProvider";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Chip, ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { Row } from "../../core/ui/widgets/Row";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { cardTypePresetFor } from "./cardTypePresetFor";
import { NotetypeIcon } from "./NotetypeIcon";
import { isInCategory, type NotetypeCategory, notetypeCategories, ownFirst } from "./notetypeCategories";
import { notetypeDisplayName } from "./notetypeDisplayName";
import { texts } from "./texts";

type Category = NotetypeCategory["word"];

interface NoteTypeSelectorProps {
  selected?: NotetypeId;
  /** The kind of note that is listed at first; all of them without one. */
  initialCategory?: Category;
  onSelected: (notetype: AnkiNotetype) => void;
}

/** Lets the learner pick a note type; nothing when they leave without a choice. */
export const showNoteTypeSelector = (
  navigator: Navigator,
  start: Pick<NoteTypeSelectorProps, "selected" | "initialCategory"> = {},
) => navigator.showSheet<AnkiNotetype>((close) => <NoteTypeSelector {...start} onSelected={close} />);

export function NoteTypeSelector({ selected, initialCategory, onSelected }: NoteTypeSelectorProps) {
  const say = useText();
  const [searchText, setSearchText] = useState("");
  const [category, setCategory] = useState(initialCategory);
  const isFound = (notetype: AnkiNotetype) =>
    isInCategory(category, notetype) &&
    say(notetypeDisplayName(notetype)).toLowerCase().includes(searchText.toLowerCase());
  return (
    <Sheet title={say(texts.notetypes)}>
      <SearchField value={searchText} onChange={setSearchText} placeholder={say(texts.searchNotetypes)} />
      <ChipRow className="mt-3">
        <ChoiceChip selected={!category} onTap={() => setCategory(undefined)}>
          {say(texts.all)}
        </ChoiceChip>
        {notetypeCategories.map(({ word, label, icon }) => (
          <ChoiceChip key={word} icon={icon} selected={category === word} onTap={() => setCategory(word)}>
            {say(label)}
          </ChoiceChip>
        ))}
      </ChipRow>
      <div className="-mx-4 mt-2 min-h-[50dvh]">
        <LoadedView of={notetypeListProvider}>
          {(notetypes) => {
            const found = ownFirst(notetypes.filter(isFound));
            if (found.length === 0) return <EmptyState title={say(texts.noNotetypeFound)} />;
            return found.map((notetype) => (
              <Row
                key={notetype.id}
                icon={<NotetypeIcon notetype={notetype} />}
                title={say(notetypeDisplayName(notetype))}
                detail={say(detailOf(notetype))}
                value={
                  notetype.id === selected ? (
                    <CheckIcon className="text-brand text-xl" />
                  ) : (
                    !notetype.preventDeletion && <Chip tone="success">{say(texts.custom)}</Chip>
                  )
                }
                chevron={false}
                onTap={() => onSelected(notetype)}
              />
            ));
          }}
        </LoadedView>
      </div>
    </Sheet>
  );
}

/** What it is good for, what it was made from, or else how large it is. */
function detailOf({ preventDeletion, originalStockKind, flds }: AnkiNotetype): Text {
  const { title, subtitle } = cardTypePresetFor(originalStockKind);
  if (preventDeletion) return subtitle;
  return originalStockKind > 0 ? texts.derivedFrom(title) : texts.fieldCount(flds.length);
}
