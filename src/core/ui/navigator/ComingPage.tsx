import { ListSkeleton } from "../widgets/Skeleton";
import { Page } from "./Page";

/** In the place of a page whose code is still on its way. It appears late, and then there is a way back. */
export function ComingPage() {
  return (
    <div className="h-full animate-[skeleton-in_200ms_300ms_backwards]">
      <Page>
        <ListSkeleton />
      </Page>
    </div>
  );
}
