import NextCardIcon from "~icons/material-symbols/note-stack-add-outline-rounded";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import type { FocusedEditor } from "../richText/focusedEditorProvider";
import { useFieldTools } from "../richText/useFieldTools";
import { texts } from "../texts";
import { FieldInputToolbar } from "./FieldInputToolbar";

interface SaveBarProps {
  isNew: boolean;
  isSaving: boolean;
  /** Why the note cannot be saved, or a warning about what saving will delete. */
  notice: string | undefined;
  /** The focused text editor. Its toolbar is shown beside the buttons. */
  editor: FocusedEditor | undefined;
  onSave: (how: { startsNew: boolean }) => void;
}

/** The buttons below the fields, which stay visible above the keyboard. */
export function SaveBar({ isNew, isSaving, notice, editor, onSave }: SaveBarProps) {
  const say = useText();
  const fieldTools = useFieldTools();
  return (
    // Keeps the focus in the field, and the keyboard open.
    <div {...fieldTools} onPointerDown={(event) => event.preventDefault()}>
      {notice && (
        <p role="alert" className="mb-2 px-1 text-center font-semibold text-danger text-sm">
          {notice}
        </p>
      )}
      <div className="flex items-center gap-2">
        {editor && <FieldInputToolbar editor={editor} />}
        {isNew &&
          (editor ? (
            <IconButton
              icon={<NextCardIcon />}
              label={say(texts.saveAndNext)}
              disabled={isSaving}
              onClick={() => onSave({ startsNew: true })}
              className="bg-brand-soft text-brand"
            />
          ) : (
            <Button
              kind="secondary"
              className="flex-1 px-2"
              disabled={isSaving}
              onClick={() => onSave({ startsNew: true })}
            >
              {say(texts.saveAndNext)}
            </Button>
          ))}
        <Button
          className={editor ? "px-4" : "flex-1"}
          busy={isSaving}
          onClick={() => onSave({ startsNew: false })}
        >
          {say(commonTexts.save)}
        </Button>
      </div>
    </div>
  );
}
