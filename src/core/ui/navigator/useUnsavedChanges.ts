import { useRef } from "react";
import { commonTexts } from "../commonTexts";
import type { CloseLayer } from "./Navigator";
import { useNavigator } from "./navigatorProvider";
import { useAskBeforeLeaving } from "./useAskBeforeLeaving";

/** Asks before a page with unsaved changes closes. The returned function closes it without asking. */
export function useUnsavedChanges<Result = void>(
  hasChanges: boolean,
  save: () => unknown,
): CloseLayer<Result> {
  const navigator = useNavigator();
  // The content may change while the question is open.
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
