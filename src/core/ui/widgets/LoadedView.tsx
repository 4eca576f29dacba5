import type { ReactNode } from "react";
import { useAtom } from "../../state/atom";
import type { LoadedAtom } from "../../state/loaded";
import { useRetryOnReturn } from "../useRetryOnReturn";
import { ErrorView } from "./ErrorView";
import { ListSkeleton } from "./Skeleton";

interface LoadedViewProps<Data> {
  of: LoadedAtom<Data>;
  children: (data: Data) => ReactNode;
}

/** Data that is fetched: a skeleton first, then the content, or an error with a retry button. */
export function LoadedView<Data>({ of, children }: LoadedViewProps<Data>) {
  const [{ data, error }, reload] = useAtom(of);
  useRetryOnReturn(error !== undefined, reload);
  if (error !== undefined) return <ErrorView error={error} onRetry={reload} />;
  return data === undefined ? <ListSkeleton /> : children(data);
}
