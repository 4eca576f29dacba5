import type { ReactNode } from "react";
import { useAtom } from "../../state/atom";
import type { LoadedAtom } from "../../state/loaded";
import { useRetryOnReturn } from "../useRetryOnReturn";
import { ErrorView } from "./ErrorView";
import { ListSkeleton } from "./Skeleton";
import { StaleNotice } from "./StaleNotice";

interface LoadedViewProps<Data> {
  of: LoadedAtom<Data>;
  children: (data: Data) => ReactNode;
}

/**
 * Shows loaded data: first a skeleton, then the content, or an error with a retry button. If only a reload
 * has failed, the old content stays below a notice.
 */
export function LoadedView<Data>({ of, children }: LoadedViewProps<Data>) {
  const [{ data, error, isLoading }, reload] = useAtom(of);
  useRetryOnReturn(error !== undefined, reload);
  // `undefined` can also be the loaded result, if the item was deleted.
  if (data === undefined && isLoading) return <ListSkeleton />;
  if (data === undefined && error !== undefined) return <ErrorView error={error} onRetry={reload} />;
  return (
    <>
      {error !== undefined && <StaleNotice error={error} onRetry={reload} />}
      {children(data as Data)}
    </>
  );
}
