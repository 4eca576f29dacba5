import { type ReactNode, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import type { NoteId, NotetypeId } from "../../core/db/ids";
import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { BatchActionBar } from "../browser/list/BatchActionBar";
import { noteBatchActions } from "../browser/list/batchActions";
import { SelectAllButton } from "../browser/list/SelectAllButton";
import { texts as listTexts } from "../browser/list/texts";
import { type Selection, useSelection } from "../browser/list/useSelection";
import { NotetypeNotesList } from "../browser/notes/NotetypeNotesList";
import { type NoteList, notesOfType } from "../browser/notes/NotetypeNotesNotifier";
import { cardEditorPage } from "../editor/pages";
import { cardCountOfNotetype } from "../notetypes/notetypeCounts";
import { texts } from "./texts";

export interface RelatedNotesState {
  readonly list: NoteList;
  readonly selection: Selection<NoteId>;
}

/** The notes of a note type as part of a page. `selecting` replaces the page's header and footer. */
export function useRelatedNotes(notetypeId: NotetypeId): RelatedNotesState & {
  selecting?: { title: string; actions: ReactNode; footer: ReactNode };
} {
  const say = useText();
  const [list] = useState(() => notesOfType(notetypeId));
  const selection = useSelection(list);
  const { isSelecting, ids } = selection;
  return {
    list,
    selection,
    selecting: isSelecting
      ? {
          title: say(listTexts.selected({ unit: "notes", count: ids.size })),
          actions: <SelectAllButton list={list} selection={selection} unit="notes" />,
          footer: <BatchActionBar notes={selection} actions={noteBatchActions} />,
        }
      : undefined,
  };
}

interface RelatedNotesProps extends RelatedNotesState {
  notetypeId: NotetypeId;
}

export function RelatedNotes({ notetypeId, list, selection }: RelatedNotesProps) {
  const say = useText();
  const navigator = useNavigator();
  const { data: total = 0 } = useAtomValue(list.total);
  const { data: cards = 0 } = useAtomValue(cardCountOfNotetype(notetypeId));
  const { data: shown, error } = useAtomValue(list.list);
  const progress = error === undefined ? texts.notesLoading : texts.notesFailed;
  return (
    <>
      <div className="mb-3 flex min-h-11 items-center gap-3 px-1">
        <p className="flex-1 text-muted text-sm *:inline-block">
          <span aria-live="polite">{say(texts.notesAndCards(total, cards))}</span>{" "}
          <span>{say(shown ? texts.notesLoaded(shown.items.length) : progress)}</span>
        </p>
        <Button
          kind="secondary"
          icon={<AddIcon />}
          onClick={() => navigator.push(cardEditorPage, { notetypeId })}
          className="px-4"
        >
          {say(texts.addNote)}
        </Button>
      </div>
      <NotetypeNotesList list={list} selection={selection} />
    </>
  );
}
