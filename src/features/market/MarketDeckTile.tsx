import { memo } from "react";
import StarIcon from "~icons/material-symbols/star-rounded";
import TrophyIcon from "~icons/material-symbols/trophy-rounded";
import MedalIcon from "~icons/material-symbols/workspace-premium-rounded";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { FactLine } from "../../core/ui/widgets/FactLine";
import { DeckCover } from "./DeckCover";
import { formatLearnerCount, type MarketDeck } from "./MarketDeck";
import { deckDetailPage } from "./pages";
import { texts } from "./texts";

/** A market deck in a list or ranking. Memoized, so that scrolling does not render it again. */
export const MarketDeckTile = memo(function MarketDeckTile({
  deck,
  rank,
}: {
  deck: MarketDeck;
  rank?: number;
}) {
  const say = useText();
  const navigator = useNavigator();
  const facts = [
    deck.publisherName || say(texts.curated),
    deck.publisherTitle,
    say(texts.cards(deck.cardCount)),
  ].filter(Boolean);
  return (
    <Card
      onClick={() => navigator.push(deckDetailPage, { deckId: deck.id, deck })}
      className="@container p-3!"
    >
      <span className="flex items-center gap-3">
        <span className="relative shrink-0 @max-[9rem]:hidden">
          <DeckCover deck={deck} badge={deck.badge} className="h-17 w-25 rounded-xl @max-[17rem]:size-14" />
          {rank !== undefined && <RankBadge rank={rank} />}
        </span>
        <span className="flex min-w-0 flex-1 flex-col gap-1">
          <span className="flex items-start gap-x-2 @max-[14rem]:flex-col">
            <span className="line-clamp-2 min-w-0 flex-1 font-bold text-base leading-snug">{deck.name}</span>
            <Score value={deck.score} />
          </span>
          <FactLine className="max-h-8 overflow-hidden text-muted text-xs">{facts.join(" · ")}</FactLine>
          {deck.studyCount > 0 && (
            <span className="text-muted text-xs">
              {say(texts.learners(formatLearnerCount(deck.studyCount)))}
            </span>
          )}
        </span>
      </span>
    </Card>
  );
});

export function Score({ value }: { value: number }) {
  if (value === 0) return null;
  return (
    <span className="flex shrink-0 items-center gap-0.5 font-bold text-warning text-xs tabular-nums">
      <StarIcon className="text-amber text-sm" />
      {value.toFixed(1)}
    </span>
  );
}

const medals = [
  { colour: "#f59e0b", icon: <TrophyIcon /> },
  { colour: "#94a3b8", icon: <MedalIcon /> },
  { colour: "#d97706", icon: <MedalIcon /> },
];

export function RankBadge({ rank }: { rank: number }) {
  const medal = medals[rank - 1];
  return (
    <span
      className="absolute -top-1.5 -left-1.5 flex min-w-6 items-center justify-center rounded-full px-1.5 py-0.5 font-black text-xs shadow-sm"
      style={{
        backgroundColor: medal?.colour ?? "rgb(15 23 42 / 0.7)",
        color: medal ? "#0f172a" : "white",
      }}
    >
      {medal?.icon}
      {rank}
    </span>
  );
}
