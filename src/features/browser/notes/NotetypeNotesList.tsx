import { useState } from "react";
import NotesIcon from "~icons/material-symbols/description-outline-rounded";
import type { NoteId, NotetypeId } from "../../../core/db/ids";
import { atom } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { cardTexts } from "../cards/cardTexts";
import type { Selection } from "../list/useSelection";
import { NoteListView } from "./NoteListView";
import { noteList } from "./NotetypeNotesNotifier";

interface NotetypeNotesListProps {
  notetypeId: NotetypeId;
  selection: Selection<NoteId>;
}

/** The notes of one type, as a part of that note type's page. */
export function NotetypeNotesList({ notetypeId, selection }: NotetypeNotesListProps) {
  const say = useText();
  const [notes] = useState(() => noteList(atom({ searchText: "", notetypeIds: [notetypeId] })));
  return (
    <NoteListView
      list={notes}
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
