import { useRef } from "react";
import { StockKind } from "../../../core/db/AnkiNotetype";
import { noteLayout } from "../../../core/db/noteLayout";
import { useText } from "../../../core/ui/useText";
import { Row, RowGroup } from "../../../core/ui/widgets/Row";
import { Switch } from "../../../core/ui/widgets/Switch";
import { hasTypedBlanks, withField } from "../CreateCardState";
import { FieldEditorItem } from "../richText/FieldEditorItem";
import { texts } from "../texts";
import { FieldCard } from "./FieldCard";
import { FillBlankPanel, type FillBlankPanelHandle } from "./FillBlankPanel";
import { type CardPartProps, NoteField } from "./NoteField";

interface ClozeTextEditorProps extends CardPartProps {
  onSelectKind: (stockKind: number) => void;
}

/** A text with blanks, what stands on its back, and how the blanks are answered. */
export function ClozeTextEditor({ state, onChange, onSelectKind }: ClozeTextEditorProps) {
  const say = useText();
  const panel = useRef<FillBlankPanelHandle>(null);
  const notetype = state.selectedNotetype!;
  const { question = 0, back } = noteLayout(notetype).positions;
  const isTyped = hasTypedBlanks(notetype);
  return (
    <>
      <FieldCard title={say(texts.clozeText)} position={question}>
        <FieldEditorItem
          hasBlanks
          value={state.fields[question] ?? ""}
          onChange={(text) => onChange((now) => withField(now, question, text))}
          onDocument={(view) => panel.current?.show(view)}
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
        <RowGroup>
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
        </RowGroup>
      )}
    </>
  );
}
