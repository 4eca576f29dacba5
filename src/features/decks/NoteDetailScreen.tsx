import { useState } from "react";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import NotesIcon from "~icons/material-symbols/description-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { deleteItems, splitTags } from "../../core/db/batchOperations";
import { changeCollection } from "../../core/db/changeCollection";
import type { NoteId } from "../../core/db/ids";
import { atom, useAtomValue, useSetAtom } from "../../core/state/atom";
import { presentTimeProvider } from "../../core/state/todayProvider";
import { AppToast } from "../../core/ui/AppToast";
import { useNavigator } from "../../core/ui/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Chip } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { Page } from "../../core/ui/widgets/Page";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { type NoteDetail, noteDetailProvider } from "../browser/noteDetailProvider";
import { cardEditorPage, hasCardEditor } from "../editor/pages";
import { NotetypeIcon } from "../notetypes/NotetypeIcon";
import { notetypeDisplayName } from "../notetypes/notetypeDisplayName";
import { cardTexts } from "./cardTexts";
import { NoteDetailTemplates } from "./NoteDetailTemplates";
import { NoteFieldList } from "./NoteFieldList";
import { PlayableSounds } from "./PlayableSounds";
import { relativeTimeLabel } from "./relativeTimeLabel";

const deleteNote = atom(null, (get, _set, noteId: NoteId) =>
  changeCollection(get(appDatabaseProvider), (transaction) => deleteItems(transaction, { notes: [noteId] })),
);

/** One note: its texts, and the cards that its templates make of them. */
export function NoteDetailScreen({ noteId }: { noteId: NoteId }) {
  const say = useText();
  const navigator = useNavigator();
  const remove = useSetAtom(deleteNote);
  const confirmDelete = async () => {
    const isSure = await navigator.confirm({
      title: cardTexts.deleteNote,
      body: cardTexts.reallyDeleteNote,
      confirm: cardTexts.confirm,
      danger: true,
    });
    if (!isSure) return;
    const outcome = await remove(noteId);
    if (!outcome.ok) return AppToast.error(outcome.error);
    AppToast.showSuccess(cardTexts.noteDeleted);
    navigator.back();
  };
  return (
    <Page
      title={say(cardTexts.noteDetails)}
      actions={<IconButton icon={<DeleteIcon />} label={say(cardTexts.deleteNote)} onClick={confirmDelete} />}
      footer={
        hasCardEditor && (
          <Button wide icon={<EditIcon />} onClick={() => navigator.push(cardEditorPage, { noteId })}>
            {say(cardTexts.editNote)}
          </Button>
        )
      }
    >
      <LoadedView of={noteDetailProvider(noteId)}>
        {(detail) =>
          detail ? (
            <NoteDetails detail={detail} />
          ) : (
            <EmptyState icon={<NotesIcon />} title={say(cardTexts.noteGone)} />
          )
        }
      </LoadedView>
    </Page>
  );
}

function NoteDetails({ detail }: { detail: NoteDetail }) {
  const say = useText();
  const now = useAtomValue(presentTimeProvider);
  const [tab, setTab] = useState<"content" | "templates">("content");
  const { note, notetype, cards } = detail;
  const tags = splitTags(note.tags);
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center gap-3">
        {notetype && <NotetypeIcon notetype={notetype} />}
        <div className="min-w-0 flex-1">
          <h2 className="font-bold text-base">
            {say(notetype ? notetypeDisplayName(notetype) : cardTexts.notetypeGone)}
          </h2>
          <p className="text-muted text-sm">
            {say(cardTexts.cardCount(cards.length))} · {say(relativeTimeLabel(note.mod * 1000, now))}
          </p>
        </div>
      </div>
      {tags.length > 0 && (
        <p className="flex flex-wrap gap-1.5">
          {tags.map((tag) => (
            <Chip key={tag}># {tag}</Chip>
          ))}
        </p>
      )}
      <SegmentedSwitch
        label={say(cardTexts.noteDetails)}
        options={[
          { value: "content", label: say(cardTexts.noteContent) },
          { value: "templates", label: say(cardTexts.cardTemplate) },
        ]}
        value={tab}
        onChange={setTab}
      />
      {tab === "content" ? (
        <PlayableSounds>
          <NoteFieldList note={note} notetype={notetype} />
        </PlayableSounds>
      ) : (
        <NoteDetailTemplates detail={detail} />
      )}
    </div>
  );
}
