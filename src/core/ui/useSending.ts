import { useState } from "react";
import { errorText } from "../text/errorText";
import type { Text } from "../text/Text";
import { AppToast } from "./AppToast";
import { doubleTapMs } from "./doubleTap";

interface Sending {
  readonly isBusy: boolean;
  /** Sends one request at a time, and shows the result. Returns whether it succeeded. */
  send(
    work: () => Promise<unknown>,
    messages: { done: Text; failed?: (reason: Text) => Text },
  ): Promise<boolean>;
}

/** For forms that are sent to the server, and keep their content if that fails. */
export function useSending(): Sending {
  const [isBusy, setBusy] = useState(false);
  return {
    isBusy,
    async send(work, { done, failed = (reason) => reason }) {
      if (isBusy) return false;
      setBusy(true);
      try {
        await work();
      } catch (error) {
        AppToast.error(failed(errorText(error)));
        setBusy(false);
        return false;
      }
      AppToast.showSuccess(done);
      // The form may show the sent text for a moment longer. A double tap would send it again.
      setTimeout(() => setBusy(false), doubleTapMs);
      return true;
    },
  };
}
