import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { Button } from "../widgets/Button";
import { DialogBox } from "../widgets/DialogBox";
import type { ConfirmQuestion } from "./Navigator";

interface ConfirmDialogProps {
  question: ConfirmQuestion;
  onAnswer: (answer: boolean) => void;
}

export function ConfirmDialog({ question, onAnswer }: ConfirmDialogProps) {
  const say = useText();
  return (
    <DialogBox
      title={say(question.title)}
      actions={
        <>
          <Button kind="quiet" onClick={() => onAnswer(false)}>
            {say(question.refuse ?? commonTexts.cancel)}
          </Button>
          <Button kind={question.danger ? "danger" : "primary"} onClick={() => onAnswer(true)}>
            {say(question.confirm)}
          </Button>
        </>
      }
    >
      {question.body && say(question.body)}
    </DialogBox>
  );
}
