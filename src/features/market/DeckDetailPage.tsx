import { useState } from "react";
import DownloadIcon from "~icons/material-symbols/download-rounded";
import FlagIcon from "~icons/material-symbols/flag-outline-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import type { MarketDeckId } from "../../core/net/contract/market";
import { runWithLogin } from "../../core/net/runWithLogin";
import { useAtomValue, useSetAtom, useStore } from "../../core/state/atom";
import { errorText } from "../../core/text/errorText";
import { AppToast } from "../../core/ui/AppToast";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Chip, type ChipTone } from "../../core/ui/widgets/Chip";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { deckCardListPage } from "../decks/pages";
import { cardPreviewPage, dailyCardPage } from "../study/pages";
import { DeckCardPreviewList } from "./DeckCardPreviewList";
import { DeckCover } from "./DeckCover";
import { DeckRatingSection } from "./DeckRatingSection";
import { DeckReportSheet } from "./DeckReportSheet";
import { installedMarketDecks } from "./deckMarketLink";
import { installation, installLibrary } from "./installLibrary";
import { formatLearnerCount, type MarketDeck } from "./MarketDeck";
import { Score } from "./MarketDeckTile";
import { marketDeckProvider } from "./marketLists";
import { PublisherAvatar } from "./PublisherAvatar";
import { publisherDetailPage } from "./pages";
import { marketDeckPreview } from "./previewCards";
import { texts } from "./texts";

const tagTones: readonly ChipTone[] = ["brand", "teal", "warning", "neutral"];

/** A deck of the market: what it is about, some of its cards, what others say, and the way to have it. */
export function DeckDetailPage({ deckId, deck }: { deckId: MarketDeckId; deck?: MarketDeck }) {
  const fetched = useAtomValue(marketDeckProvider(deckId));
  const shown = fetched.data ?? deck;
  if (shown) return <DeckPage deck={shown} />;
  return (
    <Page>
      <LoadedView of={marketDeckProvider(deckId)}>{() => null}</LoadedView>
    </Page>
  );
}

function DeckPage({ deck }: { deck: MarketDeck }) {
  const say = useText();
  const navigator = useNavigator();
  const container = useStore();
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
      <DeckCover deck={deck} className="h-40 w-full rounded-[1.25rem]" />
      <h1 className="mt-4 text-balance font-extrabold text-xl leading-snug">{deck.name}</h1>
      <p className="mt-2 flex flex-wrap items-center gap-x-3 gap-y-1 text-muted text-sm">
        <Score value={deck.score} />
        {say(texts.cards(deck.cardCount))}
        {deck.studyCount > 0 && <span>{say(texts.learners(formatLearnerCount(deck.studyCount)))}</span>}
      </p>
      {deck.description.trim() && <Description>{deck.description}</Description>}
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
          <span className="min-w-0">
            <span className="block truncate font-bold text-sm">{deck.publisherName}</span>
            <span className="block truncate text-muted text-xs">
              {deck.publisherTitle || deck.publisherBio}
            </span>
          </span>
        </button>
      )}
      <div className="my-4">
        <SegmentedSwitch
          label={say(texts.parts)}
          options={[
            { value: "cards", label: say(texts.cardsTab) },
            { value: "ratings", label: say(texts.ratingsTab) },
          ]}
          value={part}
          onChange={setPart}
        />
      </div>
      {part === "cards" ? <DeckCardPreviewList deck={deck} /> : <DeckRatingSection deckId={deck.id} />}
    </Page>
  );
}

/** Longer texts open when somebody wants to read on. */
const shortText = 70;

function Description({ children }: { children: string }) {
  const say = useText();
  const [isOpen, setOpen] = useState(false);
  return (
    <div className="mt-3 text-sm">
      <p className={isOpen ? "whitespace-pre-line" : "line-clamp-3 whitespace-pre-line"}>{children}</p>
      {children.length > shortText && (
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="-my-1 min-h-9 font-semibold text-brand"
        >
          {say(isOpen ? texts.less : texts.more)}
        </button>
      )}
    </div>
  );
}

/** To have the deck, or to study it once it is here. */
function ActionBar({ deck }: { deck: MarketDeck }) {
  const say = useText();
  const navigator = useNavigator();
  const container = useStore();
  const install = useSetAtom(installLibrary);
  const deckId = useAtomValue(installedMarketDecks).data?.get(deck.id)?.id;
  const { data: preview } = useAtomValue(marketDeckPreview(deck.id).list);
  const now = useAtomValue(installation);

  async function installAndReport() {
    if (now) return AppToast.info(texts.otherInstalling);
    try {
      if (await install(deck)) AppToast.showSuccess(texts.installed(deck.name));
    } catch (error) {
      AppToast.error(texts.installFailed(errorText(error)));
    }
  }

  if (now?.deckId === deck.id)
    return (
      <div role="status" className="flex min-h-12 flex-col justify-center gap-2">
        <span className="text-center font-semibold text-sm tabular-nums">
          {say(
            now.progress === undefined
              ? now.message
              : texts.withPercent(now.message, Math.round(now.progress * 100)),
          )}
        </span>
        <ProgressBar label={say(now.message)} value={now.progress ?? 0.05} />
      </div>
    );
  if (deckId)
    return (
      <div className="flex gap-3 *:flex-1">
        <Button kind="secondary" onClick={() => navigator.push(deckCardListPage, { deckId })}>
          {say(texts.deckDetails)}
        </Button>
        <Button
          icon={<PlayIcon className="text-xl" />}
          onClick={() => navigator.push(dailyCardPage, { deckId })}
        >
          {say(texts.studyNow)}
        </Button>
      </div>
    );
  return (
    <div className="flex gap-3 *:flex-1">
      <Button
        kind="secondary"
        disabled={!preview?.items.length}
        onClick={() => navigator.push(cardPreviewPage, { title: deck.name, items: preview!.items })}
      >
        {say(texts.previewOnline)}
      </Button>
      <Button
        icon={<DownloadIcon className="text-xl" />}
        onClick={() => runWithLogin(container, installAndReport)}
      >
        {say(texts.importAndLearn)}
      </Button>
    </div>
  );
}
