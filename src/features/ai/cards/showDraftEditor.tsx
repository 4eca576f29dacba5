import { useEffect, useRef, useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import BlankIcon from "~icons/material-symbols/password-rounded";
import { type AnkiNotetype, noteField } from "../../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { useAtomValue, useStore } from "../../../core/state/atom";
import { storedJson } from "../../../core/state/storedJson";
import { commonTexts } from "../../../core/ui/commonTexts";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useUnsavedChanges } from "../../../core/ui/navigator/useUnsavedChanges";
import { scrollerOf } from "../../../core/ui/scrollerOf";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { toggleBlank } from "../../editor/richText/blanks";
import { type FieldEditorHandle, FieldEditorItem } from "../../editor/richText/FieldEditorItem";
import { finishWordOnTap } from "../../editor/richText/finishWordOnTap";
import { focusedEditorProvider } from "../../editor/richText/focusedEditorProvider";
import { useFieldTools } from "../../editor/richText/useFieldTools";
import type { AiCardDraft, DraftField } from "./AiCardDraft";
import { labelOf } from "./DraftTile";
import { texts } from "./texts";

interface DraftEditorProps {
  draft: AiCardDraft;
  number: number;
  notetype: AnkiNotetype;
  /** The name of the field to focus. Defaults to the first one. */
  field?: string;
}

/** Opens a draft for editing. Returns `undefined` if the learner cancels. */
export const showDraftEditor = (navigator: Navigator, props: DraftEditorProps) =>
  navigator.showSheet<readonly DraftField[]>(() => <DraftEditor {...props} />);

/** The fields that are being edited. Stored, because phones may close the app at any time. */
const unsavedFieldsProvider = storedJson<Pick<AiCardDraft, "id" | "fields">>("ai_card_draft_fields");

function DraftEditor({
  draft,
  number,
  notetype,
  field: focusedField = draft.fields[0]?.name,
}: DraftEditorProps) {
  const say = useText();
  const store = useStore();
  const [fields, setFields] = useState(() => {
    const unsaved = store.get(unsavedFieldsProvider);
    return unsaved?.id === draft.id ? unsaved.fields : draft.fields;
  });
  const hasChanges = fields.some(({ text }, index) => text !== draft.fields[index]?.text);
  useEffect(() => {
    if (!hasChanges) return;
    store.set(unsavedFieldsProvider, { id: draft.id, fields });
    return () => store.set(unsavedFieldsProvider, undefined);
  }, [hasChanges, draft.id, fields, store]);
  const save = (): void => close(fields);
  const close = useUnsavedChanges<readonly DraftField[]>(hasChanges, save);
  const editor = useAtomValue(focusedEditorProvider);
  const fieldTools = useFieldTools();
  const { editor: kind, positions } = noteLayout(notetype);
  const form = useRef<HTMLDivElement>(null);
  useEffect(() => finishWordOnTap(scrollerOf(form.current)!), []);
  const focusedEditor = useRef<FieldEditorHandle>(null);
  useEffect(() => {
    // Later, or the sheet would take this field for what had the focus before, and not return it to the card.
    const timer = setTimeout(() => {
      focusedEditor.current?.focus();
      // Puts the cursor at the end of the text.
      if (document.activeElement) getSelection()?.selectAllChildren(document.activeElement);
      getSelection()?.collapseToEnd();
    });
    return () => clearTimeout(timer);
  }, []);
  return (
    <Sheet
      title={say(texts.editCard(number))}
      footer={
        <>
          <Button kind="quiet" className="flex-1" onClick={() => close()}>
            {say(commonTexts.cancel)}
          </Button>
          <Button className="flex-1" icon={<CheckIcon />} onClick={save}>
            {say(commonTexts.save)}
          </Button>
        </>
      }
    >
      <div ref={form} className="flex flex-col gap-4">
        {fields.map(({ name, text }, index) => {
          const label = say(labelOf(name, notetype));
          const position = notetype.flds.findIndex((field) => field.name === name);
          const hasBlanks = kind === "cloze" && position === positions.question;
          return (
            <div key={name}>
              <div className="mb-1.5 flex items-center px-1">
                <span className="flex-1 font-bold text-muted text-sm">{label}</span>
                {hasBlanks && (
                  <Button
                    {...fieldTools}
                    kind="quiet"
                    icon={<BlankIcon />}
                    className="-my-2 px-2 text-brand"
                    disabled={!editor?.hasBlanks}
                    // Keeps the selection in the field.
                    onPointerDown={(event) => event.preventDefault()}
                    onClick={() => {
                      const change = editor && toggleBlank(editor.view.state);
                      if (change) editor.view.dispatch(change);
                    }}
                  >
                    {say(texts.blank)}
                  </Button>
                )}
              </div>
              <FieldEditorItem
                ref={name === focusedField ? focusedEditor : undefined}
                value={text}
                onChange={(next) => setFields((now) => now.with(index, { name, text: next }))}
                field={notetype.flds[position] ?? noteField({ name, ord: index })}
                label={label}
                hint={say(texts.enter(label))}
                hasBlanks={hasBlanks}
                className="rounded-2xl border border-line/70 bg-raised/50 px-4 py-2.5 focus-within:border-brand"
              />
            </div>
          );
        })}
      </div>
    </Sheet>
  );
}
