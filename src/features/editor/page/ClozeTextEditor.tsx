import type { EditorView } from "prosemirror-view";
import { useEffect, useRef, useState } from "react";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { Row } from "../../../core/ui/widgets/Row";
import { Switch } from "../../../core/ui/widgets/Switch";
import { hasTypedBlanks, takenNumbers, withField } from "../CreateCardState";
import { rememberBlanks } from "../richText/blanks";
import { FieldEditorItem } from "../richText/FieldEditorItem";
import { texts } from "../texts";
import { FieldCard } from "./FieldCard";
import { FillBlankPanel, type FillBlankPanelHandle } from "./FillBlankPanel";
import { MaskKindSwitch } from "./MaskKindSwitch";
import { type CardPartProps, NoteField } from "./NoteField";

interface ClozeTextEditorProps extends CardPartProps {
  onSelectKind: (stockKind: number) => void;
}

/** Edits a text with blanks, the notes on its back, and whether the learner types the answers. */
export function ClozeTextEditor({ state, onChange, onSelectKind }: ClozeTextEditorProps) {
  const say = useText();
  const panel = useRef<FillBlankPanelHandle>(null);
  const text = useRef<EditorView>(undefined);
  // `onDocument` is first called before the panel exists.
  useEffect(() => {
    if (text.current) panel.current?.show(text.current);
  }, []);
  const notetype = state.selectedNotetype!;
  const { question = 0, back } = noteLayout(notetype).positions;
  const [plugins] = useState(
    () => state.stored && [rememberBlanks(state.stored.fields[question] ?? "", takenNumbers(state.stored))],
  );
  const isTyped = hasTypedBlanks(notetype);
  return (
    <>
      {notetype.preventDeletion && <MaskKindSwitch isPicture={false} onSelectKind={onSelectKind} />}
      <FieldCard title={say(texts.clozeText)} position={question}>
        <FieldEditorItem
          hasBlanks
          plugins={plugins}
          value={state.fields[question] ?? ""}
          onChange={(text) => onChange((now) => withField(now, question, text))}
          onDocument={(view) => {
            text.current = view;
            panel.current?.show(view);
          }}
          field={notetype.flds[question]!}
          label={say(texts.clozeText)}
          hint={say(texts.clozeTextHint)}
        />
        <FillBlankPanel ref={panel} />
      </FieldCard>
      {back !== undefined && (
        <NoteField
          state={state}
          onChange={onChange}
          position={back}
          {...(notetype.preventDeletion && { title: texts.backNotes, hint: texts.backNotesHint })}
        />
      )}
      {notetype.preventDeletion && (
        <Card className="p-0!">
          <Row
            title={say(texts.inputValidation)}
            detail={say(isTyped ? texts.typedBlanks : texts.recalledBlanks)}
            value={
              <Switch
                label={say(texts.inputValidation)}
                checked={isTyped}
                onChange={(isOn) => onSelectKind(isOn ? StockKind.typeToCompare : StockKind.cloze)}
              />
            }
          />
        </Card>
      )}
    </>
  );
}
