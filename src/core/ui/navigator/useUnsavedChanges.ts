import { useRef } from "react";
import { commonTexts } from "../commonTexts";
import type { CloseLayer } from "./Navigator";
import { useNavigator } from "./navigatorProvider";
import { useAskBeforeLeaving } from "./useAskBeforeLeaving";

/**
 * Asks before a page with unsaved changes closes. The returned function closes it without asking, also while the
 * question is open: the learner may go back before the changes are saved.
 */
export function useUnsavedChanges<Result = void>(
  hasChanges: boolean,
  save: () => unknown,
): CloseLayer<Result> {
  const navigator = useNavigator();
  // The content may change while the question is open.
  const latestSave = useRef(save);
  latestSave.current = save;
  const isAsking = useRef(false);
  const close = useAskBeforeLeaving<Result>(hasChanges, async () => {
    isAsking.current = true;
    const isToBeSaved = await navigator.ask({
      title: commonTexts.saveChanges,
      body: commonTexts.saveChangesBody,
      refuse: commonTexts.discard,
      confirm: commonTexts.save,
    });
    isAsking.current = false;
    if (isToBeSaved) latestSave.current();
    return isToBeSaved === false;
  });
  return (result) => {
    if (isAsking.current) navigator.back(false);
    close(result);
  };
}
