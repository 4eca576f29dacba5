import { useState } from "react";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { fieldDisplayLabel, fieldHint } from "../../notetypes/fieldDisplayLabel";
import { type CreateCardState, withField } from "../CreateCardState";
import { FieldEditorItem } from "../richText/FieldEditorItem";
import { FieldCard, FoldedField } from "./FieldCard";
import { fieldEditors } from "./fieldEditors";

/** Applies a change to the latest state of the note. */
type ChangeCard = (change: (state: CreateCardState) => CreateCardState) => void;

export interface CardPartProps {
  state: CreateCardState;
  onChange: ChangeCard;
}

interface NoteFieldProps extends CardPartProps {
  position: number;
  /** Replace the field's own name and hint. */
  title?: Text;
  hint?: Text;
  note?: Text;
}

/** Edits one field of the note, with the editor for its content type. */
export function NoteField({ state, onChange, position, title, hint, note }: NoteFieldProps) {
  const say = useText();
  const { selectedNotetype: notetype, fields } = state;
  const field = notetype?.flds[position];
  const [isFolded, setFolded] = useState(field?.collapsed ?? false);
  if (!notetype || !field) return null;
  const label = say(title ?? fieldDisplayLabel(notetype, field));
  const Editor = fieldEditors[field.formatConfig.contentType] ?? FieldEditorItem;
  if (isFolded)
    return (
      <FoldedField
        label={label}
        text={stripHtmlToSummary(fields[position] ?? "")}
        position={position}
        onUnfold={() => setFolded(false)}
      />
    );
  return (
    <FieldCard title={label} note={note && say(note)} position={position}>
      <Editor
        value={fields[position] ?? ""}
        onChange={(text) => onChange((now) => withField(now, position, text))}
        field={field}
        label={label}
        hint={say(hint ?? fieldHint(notetype, field))}
      />
    </FieldCard>
  );
}
