import { type ReactNode, useRef, useState } from "react";
import { flushSync } from "react-dom";
import SparkleIcon from "~icons/material-symbols/auto-awesome-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import EyeIcon from "~icons/material-symbols/visibility-outline-rounded";
import { changedCards } from "../../../core/db/notes/noteWrites";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { commonTexts } from "../../../core/ui/commonTexts";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { goToAiCards } from "../../ai/goToAiCards";
import { texts as aiTexts } from "../../ai/texts";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import type { CreateCardState } from "../CreateCardState";
import { focusedEditorProvider } from "../richText/focusedEditorProvider";
import { countDropped, undoNotetypeSwitch } from "../selectNotetype";
import { texts } from "../texts";
import { CardPlace } from "./CardPlace";
import { CardPreviewTab } from "./CardPreviewTab";
import { NoteEditor } from "./NoteEditor";
import { SaveBar } from "./SaveBar";
import { TagSection } from "./TagSection";
import { useCardForm } from "./useCardForm";
import { useFieldInSight } from "./useFieldInSight";
import { useNotetypeSwitch } from "./useNotetypeSwitch";
import { usePreview } from "./usePreview";

interface CardFormProps {
  /** The stored note, or an empty new one. */
  fresh: CreateCardState;
  /** The same note with the restored draft, if there is one. */
  start: CreateCardState;
  /** Called when the note must be loaded again. */
  onOutdated: () => void;
}

export function CardForm({ fresh, start, onOutdated }: CardFormProps) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage<boolean>();
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const makeCards = useSetAtom(goToAiCards);
  const form = useCardForm(start, onOutdated);
  const { state, problem, change } = form;
  const selectNotetype = useNotetypeSwitch(form);
  const droppedCount = countDropped(state);
  const [isRestored, setRestored] = useState(start !== fresh);
  const editor = useAtomValue(focusedEditorProvider);
  const scroller = useRef<HTMLDivElement>(null);
  // The notice about a restored draft is above the fields.
  const { focusField, showField } = useFieldInSight({ scroller, editor, hasNotice: isRestored });
  const preview = usePreview(scroller);
  const { isPreview } = preview;
  const isNew = state.noteId === undefined;
  // A new card opens the keyboard at once.
  useOnOpen(() => isNew && focusField());

  const save = async ({ startsNew }: { startsNew: boolean }) => {
    const { isSaved, position } = await form.save({ startsNew });
    if (isSaved && !startsNew) return close(true);
    if (!isSaved && position === undefined) return;
    if (isSaved) setRestored(false);
    // The preview must close first, because it has no fields.
    flushSync(preview.close);
    focusField(position);
    showField();
  };
  const discardChanges = async () => {
    const isSure =
      state === start ||
      (await navigator.confirm({
        title: texts.reallyThrowAway,
        body: texts.reallyThrowAwayBody,
        confirm: texts.discard,
        danger: true,
      }));
    if (!isSure) return;
    flushSync(() => {
      form.discard(fresh);
      setRestored(false);
    });
    if (isNew) focusField();
  };
  const removedCount =
    state.stored && state.selectedNotetype
      ? changedCards(state.stored, { notetype: state.selectedNotetype, fields: state.fields }).removed.length
      : 0;
  const notice = problem?.text ?? (removedCount > 0 ? texts.removesCards(removedCount) : undefined);
  const Icon = isPreview ? EditIcon : EyeIcon;
  return (
    <Page
      title={say(isNew ? texts.addCard : texts.editCard)}
      scrollRef={scroller}
      actions={
        <>
          {isNew && hasAi && (
            <IconButton
              icon={<SparkleIcon />}
              label={say(aiTexts.aiCards)}
              className="text-amber"
              onClick={() => makeCards({ deckId: state.selectedDeck?.id })}
            />
          )}
          <IconButton
            icon={<Icon />}
            label={say(isPreview ? commonTexts.edit : texts.preview)}
            onClick={preview.toggle}
          />
        </>
      }
      footer={
        <SaveBar
          isNew={isNew}
          isSaving={form.isSaving}
          notice={notice && say(notice)}
          editor={isPreview ? undefined : editor}
          onSave={save}
        />
      }
    >
      <div className="flex flex-col gap-3">
        {isRestored && (
          <Notice text={say(texts.restored)} action={say(texts.discard)} onAction={discardChanges} />
        )}
        {isPreview ? (
          <CardPreviewTab state={state} />
        ) : (
          <>
            <CardPlace state={state} onChange={change} onSelect={selectNotetype} />
            {droppedCount > 0 && state.selectedNotetype && (
              <Notice
                text={say(texts.switched(say(notetypeDisplayName(state.selectedNotetype)), droppedCount))}
                action={say(texts.undo)}
                onAction={() => {
                  // Another text may have no field now, and its notice has the same button.
                  blockDoubleTap();
                  change(undoNotetypeSwitch);
                }}
              />
            )}
            <NoteEditor state={state} onChange={change} onSelect={selectNotetype} />
            <TagSection state={state} onChange={change} />
          </>
        )}
      </div>
    </Page>
  );
}

function Notice({ text, action, onAction }: { text: ReactNode; action: string; onAction: () => void }) {
  return (
    <div role="status" className="flex items-center gap-2 rounded-2xl bg-warning-soft py-1 pr-1 pl-4 text-sm">
      <span className="flex-1 py-1.5 text-warning">{text}</span>
      <Button kind="quiet" className="shrink-0 px-3 text-warning" onClick={onAction}>
        {action}
      </Button>
    </div>
  );
}
