import { useState } from "react";
import { errorText } from "../text/errorText";
import type { Text } from "../text/Text";
import { AppToast } from "./AppToast";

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
        AppToast.showSuccess(done);
        return true;
      } catch (error) {
        AppToast.error(failed(errorText(error)));
        return false;
      } finally {
        setBusy(false);
      }
    },
  };
}
