import { ListSkeleton } from "../widgets/Skeleton";
import { Page } from "./Page";

/** Shown while a page's code is loading. It appears with a delay, and has a back button. */
export function PageSkeleton() {
  return (
    <div className="h-full animate-[skeleton-in_200ms_300ms_backwards]">
      <Page>
        <ListSkeleton />
      </Page>
    </div>
  );
}
