import WarningIcon from "~icons/material-symbols/cloud-off-outline-rounded";
import { errorText } from "../../text/errorText";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";

/** Shown above old data that could not be reloaded. */
export function StaleNotice({ error, onRetry }: { error: unknown; onRetry: () => void }) {
  const say = useText();
  return (
    <p
      role="alert"
      className="mb-3 flex items-center gap-2 rounded-2xl bg-warning-soft px-3.5 text-sm text-warning"
    >
      <WarningIcon className="shrink-0 text-lg" />
      <span className="min-w-0 flex-1 py-2">{say(errorText(error))}</span>
      <button type="button" onClick={onRetry} className="min-h-11 shrink-0 px-1 font-bold">
        {say(commonTexts.retry)}
      </button>
    </p>
  );
}
