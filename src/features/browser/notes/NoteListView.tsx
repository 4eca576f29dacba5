import { memo, type ReactNode, useMemo } from "react";
import type { AnkiNotetype } from "../../../core/db/AnkiNotetype";
import type { NoteId } from "../../../core/db/ids";
import { notetypeListProvider } from "../../../core/db/notetypeListProvider";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Spinner } from "../../../core/ui/widgets/Button";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { VirtualList } from "../../../core/ui/widgets/VirtualList";
import { PlayableSounds } from "../cards/PlayableSounds";
import type { NoteListItem } from "../findNotes";
import type { Selection, SelectionActions } from "../list/useSelection";
import { noteDetailScreen } from "../pages";
import { NoteListRow } from "./NoteListRow";
import type { NoteList } from "./NotetypeNotesNotifier";

interface NoteListViewProps {
  list: NoteList;
  selection: Selection<NoteId>;
  /** In place of a list without notes. */
  empty: ReactNode;
}

/** The notes of a list, wherever notes are listed: a tap opens one, a long press begins to pick several. */
export function NoteListView({ list, selection, empty }: NoteListViewProps) {
  const [{ data, error }, reload] = useAtom(list.list);
  const loadNextPage = useSetAtom(list.loadNextPage);
  const { searchText } = useAtomValue(list.query);
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetypeById = useMemo(
    () => new Map(notetypes?.map((notetype) => [notetype.id, notetype])),
    [notetypes],
  );
  if (error !== undefined) return <ErrorView error={error} onRetry={reload} />;
  if (!data || !notetypes) return <ListSkeleton />;
  if (data.items.length === 0) return empty;
  return (
    <PlayableSounds>
      <VirtualList items={data.items} keyOf={list.idOf} estimatedHeight={110} onNearEnd={loadNextPage}>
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
      </VirtualList>
      {data.isLoadingMore && (
        <p className="flex justify-center py-4 text-muted">
          <Spinner />
        </p>
      )}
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

/** Scrolling moves the notes and must not draw each of them anew. */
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
