import NotesIcon from "~icons/material-symbols/description-outline-rounded";
import type { NoteId } from "../../../core/db/ids";
import { useText } from "../../../core/ui/useText";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { cardTexts } from "../cards/cardTexts";
import type { Selection } from "../list/useSelection";
import { NoteListView } from "./NoteListView";
import type { NoteList } from "./NotetypeNotesNotifier";

interface NotetypeNotesListProps {
  list: NoteList;
  selection: Selection<NoteId>;
}

/** The notes of one type, for the page of that note type. */
export function NotetypeNotesList({ list, selection }: NotetypeNotesListProps) {
  const say = useText();
  return (
    <NoteListView
      list={list}
      selection={selection}
      empty={
        <EmptyState
          icon={<NotesIcon />}
          title={say(cardTexts.noNoteData)}
          body={say(cardTexts.noNoteDataBody)}
        />
      }
    />
  );
}
