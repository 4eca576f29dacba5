import { useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import NotesIcon from "~icons/material-symbols/description-outline-rounded";
import type { NotetypeId } from "../../../core/db/ids";
import { useAtom, useAtomValue } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { cardEditorPage } from "../../editor/pages";
import { cardTexts } from "../cards/cardTexts";
import { BatchActionBar } from "../list/BatchActionBar";
import { SelectAllButton } from "../list/SelectAllButton";
import { texts as browserTexts } from "../list/texts";
import { useListSearch } from "../list/useListSearch";
import { useSelection } from "../list/useSelection";
import { NoteListView } from "./NoteListView";
import { NotetypeKindFilterBar } from "./NotetypeKindFilterBar";
import { NotetypeNotesNotifier, notesOfType } from "./NotetypeNotesNotifier";

/** Lists all notes of the collection, or those of one type. */
export function NotetypeNotesPage({ notetypeId }: { notetypeId?: NotetypeId }) {
  const say = useText();
  const navigator = useNavigator();
  const [list] = useState(() => (notetypeId === undefined ? NotetypeNotesNotifier : notesOfType(notetypeId)));
  const [{ searchText, kind }, setQuery] = useAtom(list.query);
  const isFiltered = searchText !== "" || kind !== undefined;
  const { data: total = 0 } = useAtomValue(list.total);
  const selection = useSelection(list);

  // The list of all notes keeps its last search, but not the note type that was chosen before.
  useOnOpen(() => {
    if (notetypeId === undefined) setQuery((before) => ({ ...before, notetypeIds: [] }));
  });

  const search = useListSearch({
    searchText,
    onSearch: (text) => setQuery((before) => ({ ...before, searchText: text })),
    label: cardTexts.searchNotes,
    placeholder: cardTexts.searchNoteContent,
  });
  return (
    <Page
      title={say(
        selection.isSelecting
          ? browserTexts.selected({ unit: "notes", count: selection.ids.size })
          : cardTexts.noteManagement,
      )}
      actions={
        selection.isSelecting ? (
          <SelectAllButton list={list} selection={selection} unit="notes" />
        ) : (
          search.button
        )
      }
      footer={
        selection.isSelecting ? (
          <BatchActionBar notes={selection} />
        ) : (
          <Button wide icon={<AddIcon />} onClick={() => navigator.push(cardEditorPage, {})}>
            {say(cardTexts.newNote)}
          </Button>
        )
      }
      subheader={
        <div className="flex flex-col gap-2">
          <NotetypeKindFilterBar query={list.query} />
          {search.field}
        </div>
      }
    >
      <p aria-live="polite" className="mb-3 px-1 text-muted text-sm">
        {say(cardTexts.notesInTotal(total))}
      </p>
      <NoteListView
        list={list}
        selection={selection}
        empty={
          <EmptyState
            icon={<NotesIcon />}
            title={say(isFiltered ? cardTexts.noMatchingNotes : cardTexts.noNoteData)}
          />
        }
      />
    </Page>
  );
}
