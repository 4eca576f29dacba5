import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { texts } from "./texts";

type Answer = "keep" | "takeOff";

/** Cards that were beautified would not show an edit of their template. Nothing when the learner goes on editing. */
export const askAboutLook = (navigator: Navigator) =>
  navigator.showDialog<Answer>((onAnswer) => <LookDialog onAnswer={onAnswer} />);

function LookDialog({ onAnswer }: { onAnswer: (answer: Answer) => void }) {
  const say = useText();
  return (
    <DialogBox
      title={say(texts.hiddenByLook)}
      actions={
        <>
          <Button kind="quiet" onClick={() => onAnswer("keep")}>
            {say(texts.keepLook)}
          </Button>
          <Button onClick={() => onAnswer("takeOff")}>{say(texts.takeLookOff)}</Button>
        </>
      }
    >
      {say(texts.hiddenByLookBody)}
    </DialogBox>
  );
}
