import type { ReactNode } from "react";
import WarningIcon from "~icons/material-symbols/cloud-off-outline-rounded";
import { useAtom } from "../../state/atom";
import type { LoadedAtom } from "../../state/loaded";
import { errorText } from "../../text/errorText";
import { commonTexts } from "../commonTexts";
import { useRetryOnReturn } from "../useRetryOnReturn";
import { useText } from "../useText";
import { ErrorView } from "./ErrorView";
import { ListSkeleton } from "./Skeleton";

interface LoadedViewProps<Data> {
  of: LoadedAtom<Data>;
  children: (data: Data) => ReactNode;
}

/**
 * Data that is fetched: a skeleton first, then the content, or an error with a retry button. Where it could not be brought
 * up to date, a line above it says so.
 */
export function LoadedView<Data>({ of, children }: LoadedViewProps<Data>) {
  const [{ data, error, isLoading }, reload] = useAtom(of);
  useRetryOnReturn(error !== undefined, reload);
  if (data === undefined)
    return error === undefined || isLoading ? <ListSkeleton /> : <ErrorView error={error} onRetry={reload} />;
  return (
    <>
      {error !== undefined && <StaleNotice error={error} onRetry={reload} />}
      {children(data)}
    </>
  );
}

function StaleNotice({ error, onRetry }: { error: unknown; onRetry: () => void }) {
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
