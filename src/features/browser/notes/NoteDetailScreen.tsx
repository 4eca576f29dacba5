import { useState } from "react";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import NotesIcon from "~icons/material-symbols/description-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import { type AnkiCard, CardQueue } from "../../../core/db/AnkiCard";
import type { NoteId } from "../../../core/db/ids";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { presentTimeProvider } from "../../../core/state/todayProvider";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { Row } from "../../../core/ui/widgets/Row";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { cardEditorPage } from "../../editor/pages";
import { NotetypeIcon } from "../../notetypes/NotetypeIcon";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { notetypeDetailPage } from "../../notetypes/pages";
import { PlayableSounds } from "../../render/view/media/PlayableSounds";
import { daysUntilDue } from "../../schedule/due";
import { cardTexts } from "../cards/cardTexts";
import { NoteFieldList } from "../cards/NoteFieldList";
import { NoteTags } from "../cards/NoteTags";
import { confirmDelete } from "../list/confirmDelete";
import { NoteDetailTemplates } from "./NoteDetailTemplates";
import { type NoteDetail, noteDetailProvider } from "./noteDetailProvider";
import { relativeTimeLabel } from "./relativeTimeLabel";

/** One note: its fields, and the cards that its templates generate. */
export function NoteDetailScreen({ noteId }: { noteId: NoteId }) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage();
  const remove = useSetAtom(confirmDelete);
  const { data: detail, isLoading } = useAtomValue(noteDetailProvider(noteId));
  const isThere = detail !== undefined || isLoading;
  const removeAndClose = async () => {
    const isGone = await remove({
      items: { notes: [noteId] },
      question: {
        title: cardTexts.deleteNote,
        body: cardTexts.reallyDeleteNote,
        confirm: commonTexts.confirm,
      },
      done: cardTexts.noteDeleted,
    });
    if (isGone) close();
  };
  return (
    <Page
      title={say(cardTexts.noteDetails)}
      actions={
        isThere && (
          <IconButton icon={<DeleteIcon />} label={say(cardTexts.deleteNote)} onClick={removeAndClose} />
        )
      }
      footer={
        isThere && (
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
  const navigator = useNavigator();
  const isDue = (card: AnkiCard) => card.queue !== CardQueue.new && daysUntilDue(card, now) === 0;
  const figures = [
    { label: cardTexts.madeCards, value: cards.length },
    { label: cardTexts.dueCards, value: cards.filter(isDue).length },
    { label: cardTexts.fieldNumber, value: notetype?.flds.length || note.flds.length },
  ];
  return (
    <div className="flex flex-col gap-4">
      <Card className="p-0!">
        <Row
          icon={notetype && <NotetypeIcon notetype={notetype} />}
          title={say(notetype ? cardTexts.ofNotetype(notetypeDisplayName(notetype)) : cardTexts.notetypeGone)}
          detail={say(relativeTimeLabel(note.mod * 1000, now))}
          onTap={notetype && (() => navigator.push(notetypeDetailPage, { notetypeId: notetype.id }))}
        />
        <dl className="flex divide-x divide-line/60 border-line/60 border-t py-3 text-center">
          {figures.map(({ label, value }) => (
            <div key={label.en} className="flex flex-1 flex-col-reverse justify-end px-1">
              <dt className="text-muted text-xs">{say(label)}</dt>
              <dd className="font-bold text-lg tabular-nums">{value}</dd>
            </div>
          ))}
        </dl>
      </Card>
      <NoteTags tags={note.tags} />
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
