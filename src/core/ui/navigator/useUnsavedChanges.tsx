import { useRef } from "react";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { Button } from "../widgets/Button";
import { DialogBox } from "../widgets/DialogBox";
import type { CloseLayer } from "./Navigator";
import { useNavigator } from "./navigatorProvider";
import { useAskBeforeLeaving } from "./useAskBeforeLeaving";

type Answer = "save" | "discard";

/** A page with changes that are not saved asks before it is left. What it returns closes the page unasked. */
export function useUnsavedChanges<Result = void>(
  hasChanges: boolean,
  save: () => unknown,
): CloseLayer<Result> {
  const navigator = useNavigator();
  // It may have changed while the question was open.
  const latestSave = useRef(save);
  latestSave.current = save;
  return useAskBeforeLeaving<Result>(hasChanges, async () => {
    const answer = await navigator.showDialog<Answer>((onAnswer) => <LeaveDialog onAnswer={onAnswer} />);
    if (answer === "save") latestSave.current();
    return answer === "discard";
  });
}

function LeaveDialog({ onAnswer }: { onAnswer: (answer: Answer) => void }) {
  const say = useText();
  return (
    <DialogBox
      title={say(commonTexts.saveChanges)}
      actions={
        <>
          <Button kind="quiet" onClick={() => onAnswer("discard")}>
            {say(commonTexts.discard)}
          </Button>
          <Button onClick={() => onAnswer("save")}>{say(commonTexts.save)}</Button>
        </>
      }
    >
      {say(commonTexts.saveChangesBody)}
    </DialogBox>
  );
}
