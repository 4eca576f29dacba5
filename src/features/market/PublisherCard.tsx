import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { FactLine } from "../../core/ui/widgets/FactLine";
import { formatLearnerCount } from "./MarketDeck";
import { RankBadge, Score } from "./MarketDeckTile";
import type { Publisher } from "./Publisher";
import { PublisherAvatar } from "./PublisherAvatar";
import { PublisherChips, PublisherName } from "./PublisherName";
import { publisherDetailPage } from "./pages";
import { texts } from "./texts";

/** One creator in a list. */
export function PublisherCard({ publisher, rank }: { publisher: Publisher; rank?: number }) {
  const say = useText();
  const navigator = useNavigator();
  const {
    id,
    name,
    avatarUrl,
    title,
    badgeTag,
    bio,
    isVerified,
    studentCount,
    deckCount,
    featuredDeck,
    rating,
  } = publisher;
  const figures = [
    `${say(texts.decks)} ${deckCount}`,
    ...(studentCount > 0 ? [say(texts.learners(formatLearnerCount(studentCount)))] : []),
  ];
  return (
    <Card
      onClick={() => navigator.push(publisherDetailPage, { publisherId: id, name, avatar: avatarUrl })}
      className="@container p-3!"
    >
      <span className="flex items-center gap-3">
        <span className="relative shrink-0">
          <PublisherAvatar name={name} avatar={avatarUrl} className="size-13 text-xl" />
          {rank !== undefined && <RankBadge rank={rank} />}
        </span>
        <span className="flex min-w-0 flex-1 flex-col gap-0.5">
          <span className="flex items-start justify-between gap-x-2 @max-[17rem]:flex-col">
            <PublisherName name={name} isVerified={isVerified} className="text-base" />
            <Score value={rating} />
          </span>
          <PublisherChips title={title} badgeTag={badgeTag} />
          {bio && <span className="truncate text-muted text-xs">{bio}</span>}
          <FactLine className="text-muted text-xs">{figures.join(" · ")}</FactLine>
          {featuredDeck ? (
            <span className="truncate font-semibold text-xs">{say(texts.bestKnownFor(featuredDeck))}</span>
          ) : (
            <span className="text-muted text-xs">{say(texts.noFeaturedDeck)}</span>
          )}
        </span>
      </span>
    </Card>
  );
}
