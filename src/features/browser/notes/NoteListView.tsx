import { memo, type ReactNode, useMemo } from "react";
import type { NoteId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { useAtomValue } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { PagedListView } from "../../../core/ui/widgets/PagedListView";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { PlayableSounds } from "../../render/view/media/PlayableSounds";
import type { NoteListItem } from "../findNotes";
import { SelectSeveralButton } from "../list/SelectSeveralButton";
import type { Selection, SelectionActions } from "../list/useSelection";
import { noteDetailScreen } from "../pages";
import { NoteListRow } from "./NoteListRow";
import type { NoteList } from "./NotetypeNotesNotifier";

interface NoteListViewProps {
  list: NoteList;
  selection: Selection<NoteId>;
  /** Shown if the list has no notes. */
  empty: ReactNode;
}

/** A list of notes. A tap opens a note, a long press starts selecting several. */
export function NoteListView({ list, selection, empty }: NoteListViewProps) {
  const { searchText } = useAtomValue(list.query);
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetypeById = useMemo(
    () => new Map(notetypes?.map((notetype) => [notetype.id, notetype])),
    [notetypes],
  );
  if (!notetypes) return <ListSkeleton />;
  return (
    <PlayableSounds>
      <SelectSeveralButton selection={selection} />
      <PagedListView list={list} estimatedHeight={110} empty={empty}>
        {(note) => (
          <ListedNote
            note={note}
            notetype={notetypeById.get(note.mid)}
            searchText={searchText}
            isSelecting={selection.isSelecting}
            isSelected={selection.ids.has(note.id)}
            actions={selection.actions}
          />
        )}
      </PagedListView>
    </PlayableSounds>
  );
}

interface ListedNoteProps {
  note: NoteListItem;
  notetype?: AnkiNotetype;
  searchText: string;
  isSelecting: boolean;
  isSelected: boolean;
  actions: SelectionActions<NoteId>;
}

/** Memoized, so that scrolling does not render every note again. */
const ListedNote = memo(function ListedNote({ actions, ...row }: ListedNoteProps) {
  const navigator = useNavigator();
  const { id } = row.note;
  return (
    <NoteListRow
      {...row}
      onTap={() => (row.isSelecting ? actions.toggle(id) : navigator.push(noteDetailScreen, { noteId: id }))}
      onLongPress={() => actions.start(id)}
    />
  );
});
