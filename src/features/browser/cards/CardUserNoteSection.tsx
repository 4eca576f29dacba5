import AddIcon from "~icons/material-symbols/add-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import { collectionWrite } from "../../../core/db/collectionWrite";
import type { NoteId } from "../../../core/db/ids";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { atomFamily } from "../../../core/state/atomFamily";
import { storedSetting } from "../../../core/state/storedSetting";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useSaving } from "../../../core/ui/useSaving";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { TextField } from "../../../core/ui/widgets/TextField";
import { cardTexts } from "./cardTexts";
import { UserNoteRepository, userNoteProvider } from "./UserNoteRepository";

const saveUserNote = collectionWrite(UserNoteRepository.saveNote);

/** Text that was typed, but not saved. It survives a closed sheet and a restart of the app. */
const userNoteDraft = atomFamily((nid: NoteId) => {
  const key = `user_note_draft_${nid}`;
  return storedSetting<string | undefined>({
    read: (store) => store.getString(key),
    write: (store, text) => (text === undefined ? store.remove(key) : store.set(key, text)),
  });
});

/** The learner's own text about a note. A tap opens a sheet to edit it. */
export function CardUserNoteSection({ noteId }: { noteId: NoteId }) {
  const say = useText();
  const navigator = useNavigator();
  const { data: content } = useAtomValue(userNoteProvider(noteId));
  const draft = useAtomValue(userNoteDraft(noteId));
  if (content === undefined) return null;
  const edit = () =>
    navigator.showSheet((close) => <UserNoteSheet noteId={noteId} content={content} onClose={close} />);
  return (
    <section>
      <div className="mb-1 flex items-center justify-between px-1">
        <h2 className="flex items-center gap-2 font-bold text-base">
          {say(cardTexts.myNotes)}
          {draft !== undefined && draft.trim() !== content && (
            <Chip tone="warning">{say(cardTexts.notSavedYet)}</Chip>
          )}
        </h2>
        <Button
          kind="quiet"
          icon={content ? <EditIcon /> : <AddIcon />}
          onClick={edit}
          className="px-2 text-brand"
        >
          {say(content ? commonTexts.edit : cardTexts.addNote)}
        </Button>
      </div>
      <Card onClick={edit} className={classes("whitespace-pre-wrap text-sm", !content && "text-muted")}>
        {content || say(cardTexts.noNoteYet)}
      </Card>
    </section>
  );
}

interface UserNoteSheetProps {
  noteId: NoteId;
  content: string;
  onClose: () => void;
}

function UserNoteSheet({ noteId, content, onClose }: UserNoteSheetProps) {
  const say = useText();
  const store = useSetAtom(saveUserNote);
  const [draft, setDraft] = useAtom(userNoteDraft(noteId));
  const text = draft ?? content;
  const close = () => {
    setDraft(undefined);
    onClose();
  };
  const { isBusy, error, save } = useSaving(() => store({ nid: noteId, text }), close);
  return (
    <Sheet
      title={say(cardTexts.editNoteTitle)}
      footer={
        <>
          <Button kind="quiet" wide onClick={close}>
            {say(commonTexts.cancel)}
          </Button>
          <Button wide busy={isBusy} onClick={save}>
            {say(commonTexts.save)}
          </Button>
        </>
      }
    >
      <TextField
        multiline
        rows={6}
        aria-label={say(cardTexts.editNoteTitle)}
        placeholder={say(cardTexts.noteHint)}
        value={text}
        onChange={setDraft}
        error={error && say(error)}
      />
    </Sheet>
  );
}
