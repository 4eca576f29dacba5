import { useMemo } from "react";
import type { AnkiCard } from "../../../core/db/AnkiCard";
import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import { useAtom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { useText } from "../../../core/ui/useText";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { Skeleton } from "../../../core/ui/widgets/Skeleton";
import { CardMetricGrid } from "./CardMetricGrid";
import { CardReviewTimeline } from "./CardReviewTimeline";
import { loadCardReviewLog } from "./loadCardReviewLog";
import { MemoryHealthCard } from "./MemoryHealthCard";
import { texts } from "./texts";

/**
 * The review history of one card. Its atom is new for each opening, since a review alone does not change
 * `collectionChangeCounter`.
 */
export function CardReviewHistorySection({ card }: { card: AnkiCard }) {
  const say = useText();
  const logAtom = useMemo(
    () =>
      loaded((get) => {
        get(collectionChangeCounter);
        return loadCardReviewLog(get(appDatabaseProvider), card.id);
      }),
    [card.id],
  );
  const [{ data: entries, error }, retry] = useAtom(logAtom);
  return (
    <div className="flex flex-col gap-4">
      <MemoryHealthCard card={card} />
      <CardMetricGrid card={card} loggedReviews={entries?.length ?? 0} />
      {error !== undefined ? (
        <ErrorView title={say(texts.logFailed)} error={error} onRetry={retry} />
      ) : entries ? (
        <CardReviewTimeline entries={entries} />
      ) : (
        <Skeleton className="h-40" />
      )}
    </div>
  );
}
