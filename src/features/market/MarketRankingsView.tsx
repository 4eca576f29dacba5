import type { ComponentType, ReactNode, SVGProps } from "react";
import FlameIcon from "~icons/material-symbols/local-fire-department-rounded";
import SchoolIcon from "~icons/material-symbols/school-rounded";
import MedalIcon from "~icons/material-symbols/workspace-premium-rounded";
import { useAtom } from "../../core/state/atom";
import type { LoadedAtom } from "../../core/state/loaded";
import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { MarketDeckTile } from "./MarketDeckTile";
import { type RankingKey, rankedDecks, rankedPublishers, shownRanking } from "./marketLists";
import { PublisherCard } from "./PublisherCard";
import { texts } from "./texts";

interface RankingZone {
  readonly key: RankingKey;
  readonly title: Text;
  readonly detail: Text;
  readonly tab: Text;
  readonly icon: ComponentType<SVGProps<SVGSVGElement>>;
  readonly colours: string;
  readonly list: (icon: ReactNode) => ReactNode;
}

function Ranking<Item extends { id: string | number }>({
  of,
  icon,
  empty,
  children,
}: {
  of: LoadedAtom<Item[]>;
  icon: ReactNode;
  empty: Text;
  children: (item: Item, rank: number) => ReactNode;
}) {
  const say = useText();
  return (
    <LoadedView of={of}>
      {(items) =>
        items.length === 0 ? (
          <EmptyState icon={icon} title={say(empty)} body={say(texts.stayTuned)} />
        ) : (
          <ol className="flex flex-col gap-2.5">
            {items.map((item, index) => (
              <li key={item.id}>{children(item, index + 1)}</li>
            ))}
          </ol>
        )
      }
    </LoadedView>
  );
}

const deckRanking = (type: "bestseller" | "exam") => (icon: ReactNode) => (
  <Ranking key={type} of={rankedDecks(type)} icon={icon} empty={texts.emptyRanking}>
    {(deck, rank) => <MarketDeckTile deck={deck} rank={rank} />}
  </Ranking>
);

const rankingZones: readonly RankingZone[] = [
  {
    key: "bestseller",
    title: texts.bestseller,
    detail: texts.bestsellerDetail,
    tab: texts.bestsellerTab,
    icon: FlameIcon,
    colours: "#b45309, #d97706",
    list: deckRanking("bestseller"),
  },
  {
    key: "exam",
    title: texts.exam,
    detail: texts.examDetail,
    tab: texts.examTab,
    icon: SchoolIcon,
    colours: "#047857, #059669",
    list: deckRanking("exam"),
  },
  {
    key: "author",
    title: texts.author,
    detail: texts.authorDetail,
    tab: texts.authorTab,
    icon: MedalIcon,
    colours: "#2563eb, #1d4ed8",
    list: (icon) => (
      <Ranking key="author" of={rankedPublishers} icon={icon} empty={texts.noCreators}>
        {(publisher, rank) => <PublisherCard publisher={publisher} rank={rank} />}
      </Ranking>
    ),
  },
];

/** Rankings of decks and creators by their number of learners. */
export function MarketRankingsView() {
  const say = useText();
  const [currentKey, setCurrentKey] = useAtom(shownRanking);
  const { title, detail, icon: Icon, colours, list } = rankingZones.find(({ key }) => key === currentKey)!;
  return (
    <>
      <header
        className="@container flex flex-col gap-3 rounded-[1.25rem] p-4 text-white"
        style={{ backgroundImage: `linear-gradient(to bottom right, ${colours})` }}
      >
        <div className="flex items-center gap-2.5">
          <Icon className="shrink-0 text-2xl text-[#ffd740]" />
          <span className="min-w-0 flex-1">
            <h2 className="font-extrabold text-lg leading-tight">{say(title)}</h2>
            <p className="text-xs">{say(detail)}</p>
          </span>
          <span className="@max-[16rem]:hidden shrink-0 rounded-full border border-white/25 bg-white/18 px-2.5 py-1 font-semibold text-xs">
            {say(texts.realtime)}
          </span>
        </div>
        <div className="flex rounded-full bg-white/18 p-1">
          {rankingZones.map(({ key, tab, icon: TabIcon }) => (
            <button
              key={key}
              type="button"
              aria-pressed={key === currentKey}
              onClick={() => setCurrentKey(key)}
              className="flex min-h-9 flex-auto items-center justify-center gap-1 rounded-full px-2 font-bold text-[min(0.875rem,4.4vw)] transition-colors aria-pressed:bg-white aria-pressed:text-[#0f172a]"
            >
              <TabIcon className="@max-[18rem]:hidden shrink-0" />
              {say(tab)}
            </button>
          ))}
        </div>
      </header>
      {list(<Icon />)}
    </>
  );
}
