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
 * Data that is fetched: a skeleton first, then the content, or an error with a retry button. Where it could not be brought
 * up to date, a line above it says so.
 */
export function LoadedView<Data>({ of, children }: LoadedViewProps<Data>) {
  const [{ data, error, isLoading }, reload] = useAtom(of);
  useRetryOnReturn(error !== undefined, reload);
  // What is gone is loaded as well, as nothing.
  if (data === undefined && isLoading) return <ListSkeleton />;
  if (data === undefined && error !== undefined) return <ErrorView error={error} onRetry={reload} />;
  return (
    <>
      {error !== undefined && <StaleNotice error={error} onRetry={reload} />}
      {children(data as Data)}
    </>
  );
}
