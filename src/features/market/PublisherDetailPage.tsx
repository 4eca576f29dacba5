import { useCallback, useState } from "react";
import CopyIcon from "~icons/material-symbols/content-copy-outline-rounded";
import { publisherDetail } from "../../core/net/contract/market";
import { useAtom, useAtomValue } from "../../core/state/atom";
import { atomFamily } from "../../core/state/atomFamily";
import { loaded } from "../../core/state/loaded";
import { copyText } from "../../core/ui/copyText";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { CutText } from "./CutText";
import { formatLearnerCount } from "./MarketDeck";
import { MarketDeckList } from "./MarketDeckList";
import { decksOfPublisher, marketClient } from "./marketLists";
import { readPublisher } from "./Publisher";
import { PublisherAvatar } from "./PublisherAvatar";
import { PublisherChips, PublisherName } from "./PublisherName";
import { texts } from "./texts";

const detailProvider = atomFamily((publisher_id: string) =>
  loaded(async (get) => readPublisher(await marketClient(get).call(publisherDetail, { publisher_id }))),
);

const sorts = ["composite", "hot", "latest"] as const;

interface PublisherDetailPageProps {
  publisherId: string;
  name?: string;
  avatar?: string;
}

/** A creator's profile, with all their decks. */
export function PublisherDetailPage({ publisherId, name, avatar }: PublisherDetailPageProps) {
  const say = useText();
  const { data: publisher } = useAtomValue(detailProvider(publisherId));
  const [part, setPart] = useState<"decks" | "about">("decks");
  const { isHidden, watch } = useScrolledUnder();
  const shownName = publisher?.name || name || say(texts.creator);
  const shownAvatar = publisher?.avatarUrl || avatar;
  const figures = [
    { label: texts.students, value: say(formatLearnerCount(publisher?.studentCount ?? 0)) },
    { label: texts.decks, value: publisher?.deckCount ?? "–" },
    { label: texts.goodRating, value: publisher?.rating ? publisher.rating.toFixed(1) : "–" },
  ];
  return (
    <Page
      title={
        <span
          key={String(isHidden)}
          className="flex items-center gap-2 transition-opacity duration-200 starting:opacity-0"
        >
          {isHidden && <PublisherAvatar name={shownName} avatar={shownAvatar} className="size-7 text-sm" />}
          <span className="truncate">{isHidden ? shownName : say(texts.creatorProfile)}</span>
        </span>
      }
    >
      <div ref={watch} className="flex items-center gap-4">
        <PublisherAvatar name={shownName} avatar={shownAvatar} className="size-16 text-2xl" />
        <div className="min-w-0">
          <h2 className="mb-1">
            <PublisherName
              name={shownName}
              isVerified={publisher?.isVerified}
              className="text-lg leading-tight"
            />
          </h2>
          {publisher && <PublisherChips {...publisher} />}
        </div>
      </div>
      {publisher?.bio && <CutText toLines="line-clamp-2">{publisher.bio}</CutText>}
      <Card className="mt-4 py-3!">
        <dl className="grid grid-cols-3 divide-x divide-line/60 text-center">
          {figures.map(({ label, value }) => (
            <div key={label.en} className="flex flex-col-reverse justify-end px-1">
              <dt className="text-muted text-xs">{say(label)}</dt>
              <dd className="whitespace-nowrap font-extrabold text-lg tabular-nums">{value}</dd>
            </div>
          ))}
        </dl>
      </Card>
      <div className="my-4">
        <SegmentedSwitch
          label={say(texts.creatorProfile)}
          options={[
            { value: "decks", label: say(texts.decks) },
            { value: "about", label: say(texts.about) },
          ]}
          value={part}
          onChange={setPart}
        />
      </div>
      {part === "decks" ? (
        <PublishedDecks publisherId={publisherId} count={publisher?.deckCount} />
      ) : (
        <>
          <h2 className="mb-2 px-1 font-bold text-muted text-sm">{say(texts.aboutCreator)}</h2>
          <p className="whitespace-pre-line px-1 text-sm">{publisher?.bio || say(texts.noBio)}</p>
          <Contact email={publisher?.contactEmail} website={publisher?.website} />
          <p className="mt-5 px-1 text-muted text-xs">{say(texts.copyright)}</p>
        </>
      )}
    </Page>
  );
}

/** Returns whether an element has scrolled out of sight below the page's title. */
function useScrolledUnder() {
  const [isHidden, setHidden] = useState(false);
  const watch = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const observer = new IntersectionObserver((entries) => setHidden(!entries.at(-1)!.isIntersecting));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { isHidden, watch };
}

function PublishedDecks({ publisherId, count }: { publisherId: string; count?: number }) {
  const say = useText();
  const { sort, decks } = decksOfPublisher(publisherId);
  const [currentSort, setSort] = useAtom(sort);
  const loadedCount = useAtomValue(decks.list).data?.items.length;
  return (
    <>
      <div className="mb-3 flex flex-wrap items-center gap-2">
        {sorts.map((value) => (
          <ChoiceChip key={value} selected={value === currentSort} onTap={() => setSort(value)}>
            {say(texts[value])}
          </ChoiceChip>
        ))}
        {loadedCount ? (
          <span className="ml-auto px-1 text-muted text-xs">
            {say(count ? texts.decksInTotal(count) : texts.decksLoaded(loadedCount))}
          </span>
        ) : null}
      </div>
      <MarketDeckList list={decks} empty={texts.noPublished} end={texts.noMoreDecks} />
    </>
  );
}

/** Taps copy these details. They do not open them, since a creator can enter any address. */
function Contact({ email, website }: { email?: string; website?: string }) {
  const say = useText();
  const rows = [
    { label: texts.email, value: email },
    { label: texts.website, value: website },
  ].filter(({ value }) => value);
  if (rows.length === 0) return null;
  return (
    <div className="mt-5">
      <RowGroup title={say(texts.contact)}>
        {rows.map((row) => (
          <Row
            key={row.label.en}
            icon={<CopyIcon />}
            title={say(row.label)}
            detail={row.value}
            onTap={() => copyText(row.value!, texts.copied(say(row.label)))}
          />
        ))}
      </RowGroup>
    </div>
  );
}
