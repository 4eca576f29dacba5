import { useRef } from "react";
import { commonTexts } from "../commonTexts";
import type { CloseLayer } from "./Navigator";
import { useNavigator } from "./navigatorProvider";
import { useAskBeforeLeaving } from "./useAskBeforeLeaving";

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
    const isToBeSaved = await navigator.ask({
      title: commonTexts.saveChanges,
      body: commonTexts.saveChangesBody,
      refuse: commonTexts.discard,
      confirm: commonTexts.save,
    });
    if (isToBeSaved) latestSave.current();
    return isToBeSaved === false;
  });
}
