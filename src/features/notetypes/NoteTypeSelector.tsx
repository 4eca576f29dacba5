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
  /** Those of its kind are listed at first; all of them without one. */
  selected?: NotetypeId;
  onSelected: (notetype: AnkiNotetype) => void;
}

/** Lets the learner pick a note type; nothing when they leave without a choice. */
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
  const chosen = useAtomValue(notetypeListProvider).data?.find(({ id }) => id === selected);
  const [wanted, setFilter] = useState<NotetypeFilter>();
  // Whoever looks for a name means it among all.
  const filter = wanted ?? (chosen && !searchText ? filterAround(chosen) : noNotetypeFilter);
  const change = ({ category, source }: NotetypeFilter) => {
    // The kind at which the sheet opened is nobody's wish.
    if (source !== filter.source) setFilter({ category: wanted?.category, source });
    // Each kind has a type that came with the app. Whoever has none of their own is led to that one.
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
