import { type FormEvent, useState } from "react";
import type { Outcome } from "../../core/db/engine/changeCollection";
import type { Text } from "../../core/text/Text";
import { commonTexts } from "../../core/ui/commonTexts";
import { useSaving } from "../../core/ui/useSaving";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { TextField } from "../../core/ui/widgets/TextField";
import { typedDeckName } from "./deckActions";

interface DeckNameDialogProps {
  title: Text;
  hint: Text;
  confirm: Text;
  /** The current name, which cannot be confirmed unchanged. */
  name?: string;
  onConfirm: (name: string) => Promise<Outcome<unknown>>;
  onClose: () => void;
}

/** Asks for a deck's name. If the name is refused, the dialog stays open and shows the reason. */
export function DeckNameDialog({ title, hint, confirm, name = "", onConfirm, onClose }: DeckNameDialogProps) {
  const say = useText();
  const [typedName, setTypedName] = useState(name);
  const newName = typedDeckName(typedName);
  const { isBusy, error, save, clearError } = useSaving(() => onConfirm(newName), onClose);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    save();
  };
  return (
    <form onSubmit={submit}>
      <DialogBox
        title={say(title)}
        actions={
          <>
            <Button kind="quiet" onClick={onClose}>
              {say(commonTexts.cancel)}
            </Button>
            <Button type="submit" busy={isBusy} disabled={newName === "" || newName === name}>
              {say(confirm)}
            </Button>
          </>
        }
      >
        <TextField
          aria-label={say(hint)}
          placeholder={say(hint)}
          autoFocus
          enterKeyHint="done"
          value={typedName}
          onChange={(text) => {
            setTypedName(text);
            clearError();
          }}
          error={error && say(error)}
        />
      </DialogBox>
    </form>
  );
}
