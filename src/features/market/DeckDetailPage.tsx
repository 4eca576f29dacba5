import { useEffect, useLayoutEffect, useState } from "react";
import ForwardIcon from "~icons/material-symbols/chevron-right-rounded";
import DownloadIcon from "~icons/material-symbols/download-rounded";
import FlagIcon from "~icons/material-symbols/flag-outline-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import StarIcon from "~icons/material-symbols/star-outline-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import type { DeckId } from "../../core/db/ids";
import type { MarketDeckId } from "../../core/net/contract/market";
import { runWithLogin } from "../../core/net/runWithLogin";
import { useAtomValue, useSetAtom, useStore } from "../../core/state/atom";
import { useReloadOnShow } from "../../core/state/useReloadOnShow";
import { blockDoubleTap } from "../../core/ui/doubleTap";
import { takeLostFocus } from "../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Chip, type ChipTone } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { deckStatsProvider } from "../decks/deckStats";
import { deckCardListPage } from "../decks/pages";
import { cardPreviewPage, dailyCardPage } from "../study/pages";
import { CutText } from "./CutText";
import { DeckCardPreviewList } from "./DeckCardPreviewList";
import { DeckCover } from "./DeckCover";
import { DeckRatingSection } from "./DeckRatingSection";
import { DeckReportSheet } from "./DeckReportSheet";
import { InstallationProgress } from "./InstallationProgress";
import { installedMarketDecks } from "./installedMarketDecks";
import { installation, installLibrary } from "./installLibrary";
import { formatLearnerCount, type MarketDeck } from "./MarketDeck";
import { Score } from "./MarketDeckTile";
import { marketDeckProvider, refreshMarket } from "./marketLists";
import { PublisherAvatar } from "./PublisherAvatar";
import { PublisherName } from "./PublisherName";
import { publisherDetailPage } from "./pages";
import { marketDeckPreview } from "./previewCards";
import { texts } from "./texts";

const tagTones: readonly ChipTone[] = ["brand", "teal", "warning", "neutral"];

/** A market deck: its description, sample cards and ratings, with buttons to try and install it. */
export function DeckDetailPage({
  deckId,
  deck,
  name = deck?.name,
}: {
  deckId: MarketDeckId;
  deck?: MarketDeck;
  name?: string;
}) {
  const { data } = useAtomValue(marketDeckProvider(deckId));
  // The cached data may be outdated.
  useReloadOnShow(marketDeckProvider(deckId));
  if (data === null) return <DeckGone deckId={deckId} name={name} />;
  const shownDeck = data ?? deck;
  if (shownDeck) return <DeckPage deck={shownDeck} />;
  return (
    <Page>
      <LoadedView of={marketDeckProvider(deckId)}>{() => null}</LoadedView>
    </Page>
  );
}

function DeckGone({ deckId, name }: { deckId: MarketDeckId; name?: string }) {
  const say = useText();
  const refreshLists = useSetAtom(refreshMarket);
  // Refreshes the lists that still show the deck.
  useEffect(refreshLists, [refreshLists]);
  const copy = useAtomValue(installedMarketDecks).data?.get(deckId);
  return (
    <Page title={name ?? copy?.name} footer={copy && <InstalledActions deckId={copy.id} />}>
      <EmptyState
        icon={<CardsIcon />}
        title={say(texts.deckGone)}
        body={copy && say(texts.deckGoneButHere)}
      />
    </Page>
  );
}

function DeckPage({ deck }: { deck: MarketDeck }) {
  const say = useText();
  const navigator = useNavigator();
  const container = useStore();
  const isInstalled = useAtomValue(installedMarketDecks).data?.has(deck.id);
  const [part, setPart] = useState<"cards" | "ratings">("cards");
  const report = () =>
    runWithLogin(container, () =>
      navigator.showSheet((close) => <DeckReportSheet deck={deck} onDone={close} />),
    );
  return (
    <Page
      actions={<IconButton icon={<FlagIcon />} label={say(texts.report)} onClick={report} />}
      footer={<ActionBar deck={deck} />}
    >
      <DeckCover deck={deck} badge={deck.badge} className="h-40 w-full rounded-[1.25rem]" />
      <h1
        // Remounts after the installation to take the focus, since the pressed button is gone.
        key={`${isInstalled}`}
        ref={takeLostFocus}
        className="mt-4 text-balance font-extrabold text-xl leading-snug"
      >
        {deck.name}
      </h1>
      <p className="mt-2 flex flex-wrap items-center gap-x-3 gap-y-1 text-muted text-sm">
        <Score value={deck.score} />
        {say(texts.cards(deck.cardCount))}
        {deck.studyCount > 0 && <span>{say(texts.learners(formatLearnerCount(deck.studyCount)))}</span>}
      </p>
      {deck.description.trim() && <CutText toLines="line-clamp-6">{deck.description}</CutText>}
      {deck.tags.length > 0 && (
        <p className="mt-3 flex flex-wrap gap-1.5">
          {deck.tags.map((tag, index) => (
            <Chip key={tag} tone={tagTones[index % tagTones.length]}>
              {tag}
            </Chip>
          ))}
        </p>
      )}
      {deck.publisherName && (
        <button
          type="button"
          disabled={!deck.publisherId}
          onClick={() =>
            navigator.push(publisherDetailPage, {
              publisherId: deck.publisherId!,
              name: deck.publisherName,
              avatar: deck.publisherAvatar,
            })
          }
          className="mt-4 flex w-full items-center gap-3 rounded-2xl bg-raised px-3 py-2.5 text-left"
        >
          <PublisherAvatar name={deck.publisherName} avatar={deck.publisherAvatar} className="size-10" />
          <span className="min-w-0 flex-1">
            <span className="flex flex-wrap items-center gap-x-1.5 gap-y-0.5">
              <PublisherName
                name={deck.publisherName}
                isVerified={deck.publisherVerified}
                className="text-sm"
              />
              {deck.publisherTitle && <Chip tone="brand">{deck.publisherTitle}</Chip>}
            </span>
            {deck.publisherBio.trim() && (
              <span className="mt-0.5 line-clamp-2 text-muted text-xs">{deck.publisherBio}</span>
            )}
          </span>
          {deck.publisherId && <ForwardIcon className="shrink-0 text-muted text-xl" />}
        </button>
      )}
      <div className="my-4">
        <SegmentedSwitch
          label={say(texts.parts)}
          options={[
            { value: "cards", label: say(texts.cardsTab), icon: <CardsIcon /> },
            { value: "ratings", label: say(texts.ratingsTab), icon: <StarIcon /> },
          ]}
          value={part}
          onChange={setPart}
        />
      </div>
      {part === "cards" ? <DeckCardPreviewList deck={deck} /> : <DeckRatingSection deckId={deck.id} />}
    </Page>
  );
}

/** Buttons to try and install the deck, or to study an installed one. */
function ActionBar({ deck }: { deck: MarketDeck }) {
  const say = useText();
  const navigator = useNavigator();
  const container = useStore();
  const install = useSetAtom(installLibrary);
  const deckId = useAtomValue(installedMarketDecks).data?.get(deck.id)?.id;
  const { data: preview } = useAtomValue(marketDeckPreview(deck.id).list);
  const now = useAtomValue(installation);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the buttons change
  useLayoutEffect(blockDoubleTap, [deckId]);

  if (now?.deckId === deck.id) return <InstallationProgress of={now} />;
  if (deckId) return <InstalledActions deckId={deckId} />;
  return (
    <div className="flex gap-3 *:flex-1 *:px-3">
      <Button
        kind="secondary"
        disabled={!preview?.items.length}
        onClick={() => navigator.push(cardPreviewPage, { title: deck.name, items: preview!.items })}
      >
        {say(texts.previewOnline)}
      </Button>
      <Button
        icon={<DownloadIcon className="text-xl" />}
        onClick={() => runWithLogin(container, () => install(deck))}
      >
        {say(texts.importAndLearn)}
      </Button>
    </div>
  );
}

/** Buttons for the installed copy. */
function InstalledActions({ deckId }: { deckId: DeckId }) {
  const say = useText();
  const navigator = useNavigator();
  const hasMastered = (useAtomValue(deckStatsProvider(deckId)).data?.mastered ?? 0) > 0;
  return (
    <div className="flex flex-wrap gap-3 *:flex-1 *:px-3">
      <Button kind="secondary" onClick={() => navigator.push(deckCardListPage, { deckId })}>
        {say(texts.deckDetails)}
      </Button>
      <Button
        icon={<PlayIcon className="text-xl" />}
        onClick={() => navigator.push(dailyCardPage, { deckId })}
      >
        {say(hasMastered ? texts.studyNow : texts.startDeck)}
      </Button>
    </div>
  );
}
