import { type ReactNode, useCallback, useState } from "react";
import ForwardIcon from "~icons/material-symbols/arrow-forward-rounded";
import SearchOffIcon from "~icons/material-symbols/search-off-rounded";
import { useAtom, useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { useRetryOnReturn } from "../../core/ui/useRetryOnReturn";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { ErrorView } from "../../core/ui/widgets/ErrorView";
import { PagedListView } from "../../core/ui/widgets/PagedListView";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import { MarketDeckList } from "./MarketDeckList";
import { MarketDeckTile } from "./MarketDeckTile";
import { foundDecks, foundPublishers } from "./marketLists";
import { PublisherCard } from "./PublisherCard";
import { texts } from "./texts";

type MarketSearchResultTab = "all" | "decks" | "creators";
const tabs: readonly MarketSearchResultTab[] = ["all", "decks", "creators"];

/** How many decks and how many creators the first tab shows. */
const shownOfEach = 2;

/** The decks and creators that match the search. */
export function MarketSearchResults({ keyword, isSearching }: { keyword: string; isSearching: boolean }) {
  const say = useText();
  const [tab, setTab] = useState<MarketSearchResultTab>("all");
  const { data: decks, error } = useAtomValue(foundDecks.list);
  const { data: creators = 0 } = useAtomValue(foundPublishers.total);
  const counts: Partial<Record<MarketSearchResultTab, string>> =
    isSearching || error !== undefined
      ? {}
      : { decks: `${decks?.items.length || ""}${decks?.hasMore ? "+" : ""}`, creators: `${creators || ""}` };
  const notFound = <EmptyState icon={<SearchOffIcon />} title={say(texts.nothingFound(keyword))} />;
  return (
    <>
      <SegmentedSwitch
        label={say(texts.results)}
        options={tabs.map((value) => ({ value, label: `${say(texts[value])} ${counts[value] ?? ""}` }))}
        value={tab}
        onChange={setTab}
      />
      {isSearching ? (
        <ListSkeleton />
      ) : tab === "all" ? (
        <Both notFound={notFound} onMore={setTab} />
      ) : tab === "decks" ? (
        <MarketDeckList list={foundDecks} />
      ) : (
        <PagedListView list={foundPublishers} estimatedHeight={86} empty={notFound}>
          {(publisher) => <PublisherCard publisher={publisher} />}
        </PagedListView>
      )}
    </>
  );
}

function Both({ notFound, onMore }: { notFound: ReactNode; onMore: (tab: MarketSearchResultTab) => void }) {
  const [decks, retryDecks] = useAtom(foundDecks.list);
  const [publishers, retryPublishers] = useAtom(foundPublishers.list);
  const { data: creatorCount = 0 } = useAtomValue(foundPublishers.total);
  const error = decks.error ?? publishers.error;
  const retry = useCallback(() => {
    retryDecks();
    retryPublishers();
  }, [retryDecks, retryPublishers]);
  useRetryOnReturn(error !== undefined, retry);
  if (error !== undefined) return <ErrorView error={error} onRetry={retry} />;
  if (!decks.data || !publishers.data) return <ListSkeleton />;
  if (decks.data.items.length + publishers.data.items.length === 0) return notFound;
  return (
    <>
      <Section
        title={texts.relatedCreators}
        count={publishers.data.items.length}
        more={texts.allCreators(creatorCount)}
        onMore={() => onMore("creators")}
      >
        {publishers.data.items.slice(0, shownOfEach).map((publisher) => (
          <PublisherCard key={publisher.id} publisher={publisher} />
        ))}
      </Section>
      <Section
        title={texts.matchingDecks}
        count={decks.data.items.length}
        more={texts.allDecks}
        onMore={() => onMore("decks")}
      >
        {decks.data.items.slice(0, shownOfEach).map((deck) => (
          <MarketDeckTile key={deck.id} deck={deck} />
        ))}
      </Section>
    </>
  );
}

function Section({
  title,
  count,
  more,
  onMore,
  children,
}: {
  title: Text;
  count: number;
  more: Text;
  onMore: () => void;
  children: ReactNode;
}) {
  const say = useText();
  if (count === 0) return null;
  return (
    <section className="flex flex-col gap-2.5">
      <h2 className="flex items-center justify-between gap-2 px-1 font-bold text-base">
        {say(title)}
        {count > shownOfEach && (
          <button
            type="button"
            onClick={onMore}
            className="-my-2 min-h-11 text-right font-semibold text-brand text-sm"
          >
            {say(more)}
          </button>
        )}
      </h2>
      {children}
      {count > shownOfEach && (
        <Button wide kind="secondary" onClick={onMore}>
          {say(more)}
          <ForwardIcon className="text-lg" />
        </Button>
      )}
    </section>
  );
}
