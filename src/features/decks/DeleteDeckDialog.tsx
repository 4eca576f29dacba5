import { useState } from "react";
import type { Outcome } from "../../core/db/engine/changeCollection";
import { commonTexts } from "../../core/ui/commonTexts";
import { useSaving } from "../../core/ui/useSaving";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Checkbox } from "../../core/ui/widgets/Checkbox";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { texts } from "./texts";

interface DeleteDeckDialogProps {
  /** The deck's name without its parents. */
  name: string;
  onConfirm: (deleteNotes: boolean) => Promise<Outcome>;
  onClose: () => void;
}

/** Asks whether to delete a deck, and whether its cards are deleted, too. */
export function DeleteDeckDialog({ name, onConfirm, onClose }: DeleteDeckDialogProps) {
  const say = useText();
  const [deleteNotes, setDeleteNotes] = useState(true);
  const { isBusy, error, save } = useSaving(() => onConfirm(deleteNotes), onClose);
  return (
    <DialogBox
      title={say(commonTexts.confirmDelete)}
      actions={
        <>
          <Button kind="quiet" onClick={onClose}>
            {say(commonTexts.cancel)}
          </Button>
          <Button kind="danger" busy={isBusy} onClick={save}>
            {say(commonTexts.delete)}
          </Button>
        </>
      }
    >
      <p>{say((deleteNotes ? texts.reallyDelete : texts.reallyDeleteDeckOnly)(name))}</p>
      <div className="mt-3">
        <Checkbox checked={deleteNotes} onChange={setDeleteNotes}>
          {say(texts.deleteNotesToo)}
        </Checkbox>
      </div>
      <p role="alert" className="text-danger">
        {error && say(error)}
      </p>
    </DialogBox>
  );
}
