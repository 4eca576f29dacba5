import type { ReactNode } from "react";
import WarningIcon from "~icons/material-symbols/cloud-off-outline-rounded";
import { errorText } from "../../core/text/errorText";
import { commonTexts } from "../../core/ui/commonTexts";
import { useText } from "../../core/ui/useText";
import { ErrorView } from "../../core/ui/widgets/ErrorView";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import type { Kept } from "./useKept";

/** What is there, below a line that says so when it could not be brought up to date. */
export function KeptView<Value>({
  of,
  children,
}: {
  of: Kept<Value>;
  children: (value: Value) => ReactNode;
}) {
  const say = useText();
  const { value, error, isLoading, reload } = of;
  if (value === undefined) {
    return error === undefined || isLoading ? <ListSkeleton /> : <ErrorView error={error} onRetry={reload} />;
  }
  return (
    <>
      {error !== undefined && (
        <p
          role="alert"
          className="mb-3 flex items-center gap-2 rounded-2xl bg-warning-soft px-3.5 text-sm text-warning"
        >
          <WarningIcon className="shrink-0 text-lg" />
          <span className="min-w-0 flex-1 py-2">{say(errorText(error))}</span>
          <button type="button" onClick={reload} className="min-h-11 shrink-0 px-1 font-bold">
            {say(commonTexts.retry)}
          </button>
        </p>
      )}
      {children(value)}
    </>
  );
}
