import { useEffect, useRef, useState } from "react";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { Button } from "../widgets/Button";
import { DialogBox } from "../widgets/DialogBox";
import type { CloseLayer } from "./Navigator";
import { useNavigator } from "./navigatorProvider";
import { useClosePage } from "./useClosePage";

type Answer = "save" | "discard";

/** A page with changes that are not saved asks before it is left. What it returns closes the page unasked. */
export function useUnsavedChanges<Result = void>(
  hasChanges: boolean,
  save: () => unknown,
): CloseLayer<Result> {
  const navigator = useNavigator();
  const close = useClosePage<Result>();
  const latestSave = useRef(save);
  latestSave.current = save;
  const stopAsking = useRef(() => {});
  const [timesKept, setTimesKept] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever stays on the page is asked again the next time
  useEffect(() => {
    if (!hasChanges) return undefined;
    let isAsking = true;
    const endMode = navigator.enterMode(async () => {
      if (!isAsking) return;
      isAsking = false;
      const answer = await navigator.showDialog<Answer>((onAnswer) => <LeaveDialog onAnswer={onAnswer} />);
      if (answer === "discard") {
        close();
        return;
      }
      setTimesKept((times) => times + 1);
      if (answer === "save") latestSave.current();
    });
    stopAsking.current = () => {
      isAsking = false;
      endMode();
    };
    return stopAsking.current;
  }, [hasChanges, timesKept, navigator, close]);

  return (result) => {
    stopAsking.current();
    close(result);
  };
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
