import { useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../core/db/notetypes/notetypeListProvider";
import { useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { Row } from "../../core/ui/widgets/Row";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { cardTypePresetFor } from "./cardTypePresetFor";
import { findNotetypes } from "./findNotetypes";
import { type NotetypeFilter, NotetypeFilters, noNotetypeFilter } from "./NotetypeFilters";
import { NotetypeIcon } from "./NotetypeIcon";
import { isInCategory, notetypeCategoryOf } from "./notetypeCategories";
import { notetypeDisplayName } from "./notetypeDisplayName";
import { texts } from "./texts";

interface NoteTypeSelectorProps {
  /** The current note type, whose kind is listed at first. Without it, all are listed. */
  selected?: NotetypeId;
  onSelected: (notetype: AnkiNotetype) => void;
}

/** Lets the learner pick a note type. Returns `undefined` if they cancel. */
export const showNoteTypeSelector = (
  navigator: Navigator,
  start: Pick<NoteTypeSelectorProps, "selected"> = {},
) => navigator.showSheet<AnkiNotetype>((close) => <NoteTypeSelector {...start} onSelected={close} />);

function filterAround(notetype: AnkiNotetype): NotetypeFilter {
  const { word } = notetypeCategoryOf(notetype);
  if (isInCategory(word, notetype)) return { source: "all", category: word };
  return { source: notetype.preventDeletion ? "all" : "mine" };
}

export function NoteTypeSelector({ selected, onSelected }: NoteTypeSelectorProps) {
  const say = useText();
  const [searchText, setSearchText] = useState("");
  const selectedNotetype = useAtomValue(notetypeListProvider).data?.find(({ id }) => id === selected);
  const [chosenFilter, setFilter] = useState<NotetypeFilter>();
  // A search covers all kinds.
  const filter =
    chosenFilter ?? (selectedNotetype && !searchText ? filterAround(selectedNotetype) : noNotetypeFilter);
  const change = ({ category, source }: NotetypeFilter) => {
    // Drops the initial category, because the learner has not chosen it.
    if (source !== filter.source) setFilter({ category: chosenFilter?.category, source });
    // A new category resets the source, because the learner may have no types of their own in it.
    else setFilter({ category, source: category === filter.category ? source : "all" });
  };
  return (
    <Sheet title={say(texts.notetypes)}>
      <SearchField value={searchText} onChange={setSearchText} placeholder={say(texts.searchNotetypes)} />
      <div className="mt-3">
        <NotetypeFilters filter={filter} onChange={change} />
      </div>
      <div className="-mx-4 mt-2 min-h-[50dvh]">
        <LoadedView of={notetypeListProvider}>
          {(notetypes) => {
            const found = findNotetypes(notetypes, { filter, searchText, say });
            if (found.length === 0) return <EmptyState title={say(texts.noNotetypeFound)} />;
            return found.map((notetype) => (
              <Row
                key={notetype.id}
                icon={<NotetypeIcon notetype={notetype} />}
                title={say(notetypeDisplayName(notetype))}
                detail={say(detailOf(notetype))}
                value={
                  <span className="flex items-center gap-2">
                    {!notetype.preventDeletion && <Chip tone="success">{say(texts.custom)}</Chip>}
                    {notetype.id === selected && <CheckIcon className="text-brand text-xl" />}
                  </span>
                }
                isSelected={notetype.id === selected}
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

/** Describes a built-in type by its use, and others by their origin or their number of fields. */
function detailOf({ preventDeletion, originalStockKind, flds }: AnkiNotetype): Text {
  const { title, subtitle } = cardTypePresetFor(originalStockKind);
  if (preventDeletion) return subtitle;
  return originalStockKind > 0 ? texts.derivedFrom(title) : texts.fieldCount(flds.length);
}
