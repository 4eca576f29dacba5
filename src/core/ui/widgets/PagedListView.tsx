import type { Key, ReactNode } from "react";
import { useAtom, useAtomValue, useSetAtom } from "../../state/atom";
import type { PagedList } from "../../state/pagedList";
import { commonTexts } from "../commonTexts";
import { useRetryOnReturn } from "../useRetryOnReturn";
import { useText } from "../useText";
import { Button, Spinner } from "./Button";
import { ErrorView } from "./ErrorView";
import { ListSkeleton } from "./Skeleton";
import { StaleNotice } from "./StaleNotice";
import { VirtualList } from "./VirtualList";

interface PagedListViewProps<Query, Item, Id extends Key> {
  list: PagedList<Query, Item, Id>;
  /** Of one row, in pixels. */
  estimatedHeight: number;
  columns?: number;
  /** Shown instead of an empty list. */
  empty: ReactNode;
  children: (item: Item) => ReactNode;
}

/**
 * A list that loads its next page when the learner gets close to its end. It scrolls with the page around it.
 */
export function PagedListView<Query, Item, Id extends Key>({
  list,
  empty,
  children,
  ...rows
}: PagedListViewProps<Query, Item, Id>) {
  const say = useText();
  const [{ data, error }, reload] = useAtom(list.list);
  const currentQuery = useAtomValue(list.query);
  const loadNextPage = useSetAtom(list.loadNextPage);
  useRetryOnReturn(error !== undefined, reload);
  useRetryOnReturn(data?.hasFailed === true, loadNextPage);
  if (!data) return error === undefined ? <ListSkeleton /> : <ErrorView error={error} onRetry={reload} />;
  // The old rows belong to another query.
  if (error !== undefined && data.query !== currentQuery) return <ErrorView error={error} onRetry={reload} />;
  const notice = error !== undefined && <StaleNotice error={error} onRetry={reload} />;
  if (data.items.length === 0) return notice || empty;
  return (
    <>
      {notice}
      <VirtualList {...rows} items={data.items} query={data.query} keyOf={list.idOf} onNearEnd={loadNextPage}>
        {children}
      </VirtualList>
      {data.isLoadingMore && (
        <p className="flex justify-center py-4 text-muted">
          <Spinner />
        </p>
      )}
      {data.hasFailed && (
        <Button kind="quiet" wide onClick={loadNextPage}>
          {say(commonTexts.loadMore)}
        </Button>
      )}
    </>
  );
}
