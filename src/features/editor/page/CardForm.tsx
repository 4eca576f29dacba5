import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import SparkleIcon from "~icons/material-symbols/auto-awesome-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import NextCardIcon from "~icons/material-symbols/note-stack-add-outline-rounded";
import EyeIcon from "~icons/material-symbols/visibility-outline-rounded";
import { findDeckNode } from "../../../core/db/buildDeckTree";
import { changedCards } from "../../../core/db/notes/noteWrites";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { isBasic } from "../../../core/db/notetypes/notetypeKinds";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { goToAiCards } from "../../ai/goToAiCards";
import { texts as aiTexts } from "../../ai/texts";
import { deckListProvider } from "../../decks/deckListProvider";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { type CreateCardState, hasReverseCard } from "../CreateCardState";
import { focusedEditorProvider } from "../richText/focusedEditorProvider";
import { useFieldTools } from "../richText/useFieldTools";
import { type Switched, selectNotetype, undoNotetypeSwitch } from "../selectNotetype";
import { texts } from "../texts";
import { CardPlace } from "./CardPlace";
import { CardPreviewTab } from "./CardPreviewTab";
import { FieldInputToolbar } from "./FieldInputToolbar";
import { NoteEditor } from "./NoteEditor";
import { TagSection } from "./TagSection";
import { useCardForm } from "./useCardForm";

interface CardFormProps {
  /** As the note is stored, or as a new one begins. */
  fresh: CreateCardState;
  /** As the learner left it. */
  start: CreateCardState;
}

export function CardForm({ fresh, start }: CardFormProps) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage<boolean>();
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const makeCards = useSetAtom(goToAiCards);
  const form = useCardForm(start);
  const { state, problem, change } = form;
  const [isPreview, setPreview] = useState(false);
  const [isRestored, setRestored] = useState(start !== fresh);
  const [switched, setSwitched] = useState<Switched & { before: CreateCardState }>();
  const editor = useAtomValue(focusedEditorProvider);
  const fieldTools = useFieldTools();
  const decks = useAtomValue(deckListProvider);
  const scroller = useRef<HTMLDivElement>(null);
  const isNew = state.noteId === undefined;

  const focusField = (position?: number) => {
    const place = position === undefined ? "[data-field]" : `[data-field="${position}"]`;
    const card = scroller.current?.querySelector(place);
    const field = card?.querySelector<HTMLElement>("[contenteditable=true]");
    const folded = position !== undefined && card?.querySelector<HTMLElement>("[aria-expanded=false]");
    if (folded) return folded.click();
    if (!field) {
      // A picture is picked, not written.
      editor?.view.dom.blur();
      // It stands right below the choice of deck and kind, which is to be seen with it.
      if (position === undefined) scroller.current?.scrollTo(0, 0);
      else card?.scrollIntoView({ block: "nearest" });
      return;
    }
    field.focus();
    // Whoever comes back to a text goes on writing it.
    const selection = getSelection();
    selection?.selectAllChildren(field);
    selection?.collapseToEnd();
  };
  // A new card begins with the keyboard up.
  useOnOpen(() => isNew && focusField());

  const view = editor?.view;
  useEffect(() => {
    let height = window.innerHeight;
    const onResize = () => {
      const hasKeyboardCome = window.innerHeight < height;
      height = window.innerHeight;
      if (!hasKeyboardCome || !view) return;
      // What was restored is said above the fields, and is to be read.
      if (!isRestored) showField(scroller.current);
      view.dispatch(view.state.tr.scrollIntoView());
    };
    window.addEventListener("resize", onResize);
    return () => window.removeEventListener("resize", onResize);
  }, [view, isRestored]);

  /** Where the fields were scrolled to when the preview was opened. */
  const place = useRef(0);
  useLayoutEffect(() => {
    const page = scroller.current;
    if (!isPreview || !page) return undefined;
    page.scrollTop = 0;
    return () => {
      page.scrollTop = place.current;
    };
  }, [isPreview]);
  // The back button leads from the preview to the fields.
  useEffect(
    () => (isPreview ? navigator.enterMode(() => setPreview(false)) : undefined),
    [isPreview, navigator],
  );

  const save = async ({ goesOn }: { goesOn: boolean }) => {
    const { isSaved, position } = await form.save({ goesOn, writing: editor?.view });
    if (isSaved && !goesOn) return close(true);
    if (!isSaved && position === undefined) return;
    if (isSaved) {
      setRestored(false);
      setSwitched(undefined);
    }
    // The preview has no fields.
    flushSync(() => setPreview(false));
    focusField(position);
    showField(scroller.current);
  };

  const show = (next: Switched, before: CreateCardState) => {
    setSwitched(next.dropped > 0 ? { ...next, before } : undefined);
    change(() => next.state);
  };
  const select = (notetype: AnkiNotetype) => {
    // A save may have ended while the types were looked through.
    const state = form.latest();
    if (hasReverseCard(state) && isBasic(notetype)) return AppToast.info(texts.modeLocked);
    // Whoever looks through the types loses no text to one that had no place for it.
    const undone = switched && undoNotetypeSwitch(switched, switched.before, state);
    const before = undone?.dropped === 0 ? undone.state : state;
    const next = selectNotetype(before, notetype);
    const deck = findDeckNode(decks.roots, notetype.did)?.deck;
    const moves = isNew && !before.hasChosenDeck && deck;
    show(moves ? { ...next, state: { ...next.state, selectedDeck: deck } } : next, before);
  };
  const throwAway = async () => {
    const isSure =
      state === start ||
      (await navigator.confirm({
        title: texts.reallyThrowAway,
        body: texts.reallyThrowAwayBody,
        confirm: texts.throwAway,
        danger: true,
      }));
    if (!isSure) return;
    flushSync(() => {
      form.throwAway(fresh);
      setRestored(false);
      setSwitched(undefined);
    });
    if (isNew) focusField();
  };
  const removed =
    state.stored && state.selectedNotetype
      ? changedCards(state.stored, { notetype: state.selectedNotetype, fields: state.fields }).removed.length
      : 0;
  const notice = problem ? say(problem.text) : removed > 0 && say(texts.removesCards(removed));
  const Icon = isPreview ? EditIcon : EyeIcon;
  const isWriting = editor && !isPreview;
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
            onClick={() => {
              if (!isPreview) place.current = scroller.current?.scrollTop ?? 0;
              setPreview(!isPreview);
            }}
          />
        </>
      }
      footer={
        // The keyboard stays: a tap on the bar takes the focus from no field.
        <div {...fieldTools} onPointerDown={(event) => event.preventDefault()}>
          {notice && (
            <p role="alert" className="mb-2 px-1 text-center font-semibold text-danger text-sm">
              {notice}
            </p>
          )}
          <div className="flex items-center gap-2">
            {isWriting && <FieldInputToolbar editor={editor} />}
            {isNew &&
              (isWriting ? (
                <IconButton
                  icon={<NextCardIcon />}
                  label={say(texts.saveAndNext)}
                  disabled={form.isSaving}
                  onClick={() => save({ goesOn: true })}
                  className="bg-brand-soft text-brand"
                />
              ) : (
                <Button
                  kind="secondary"
                  className="flex-1 px-2"
                  disabled={form.isSaving}
                  onClick={() => save({ goesOn: true })}
                >
                  {say(texts.saveAndNext)}
                </Button>
              ))}
            <Button
              className={isWriting ? "px-4" : "flex-1"}
              busy={form.isSaving}
              onClick={() => save({ goesOn: false })}
            >
              {say(commonTexts.save)}
            </Button>
          </div>
        </div>
      }
    >
      <div className="flex flex-col gap-3">
        {isRestored && (
          <Notice text={say(texts.restored)} action={say(texts.throwAway)} onAction={throwAway} />
        )}
        {isPreview ? (
          <CardPreviewTab state={state} />
        ) : (
          <>
            <CardPlace state={state} onChange={change} onSelect={select} />
            {switched && state.selectedNotetype && (
              <Notice
                text={say(texts.switched(say(notetypeDisplayName(state.selectedNotetype)), switched.dropped))}
                action={say(texts.undo)}
                onAction={() => show(undoNotetypeSwitch(switched, switched.before, state), state)}
              />
            )}
            <NoteEditor state={state} onChange={change} onSelect={select} />
            <TagSection state={state} onChange={change} />
          </>
        )}
      </div>
    </Page>
  );
}

/**
 * The keyboard leaves little of the page. The field that is written in goes to its top, so that the next one comes into
 * view, unless it fills the page by itself.
 */
function showField(scroller: HTMLElement | null) {
  const field = scroller?.contains(document.activeElement) && document.activeElement?.closest("[data-field]");
  if (field && field.clientHeight < scroller!.clientHeight) field.scrollIntoView();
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
