import { useState } from "react";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import { TextField } from "../../../core/ui/widgets/TextField";
import { texts } from "./texts";

interface MaskTextDialogProps {
  initial?: string;
  onClose: (text?: string) => void;
}

/** Asks for the text of a text mask. */
export function MaskTextDialog({ initial = "", onClose }: MaskTextDialogProps) {
  const say = useText();
  const [text, setText] = useState(initial);
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        onClose(text);
      }}
    >
      <DialogBox
        title={say(texts.enterText)}
        actions={
          <>
            <Button kind="quiet" onClick={() => onClose()}>
              {say(commonTexts.cancel)}
            </Button>
            <Button type="submit">{say(commonTexts.confirm)}</Button>
          </>
        }
      >
        <TextField
          value={text}
          onChange={setText}
          aria-label={say(texts.enterText)}
          placeholder={say(texts.textHint)}
          autoFocus
          enterKeyHint="done"
        />
      </DialogBox>
    </form>
  );
}
