import { useState } from "react";
import ForwardIcon from "~icons/material-symbols/chevron-right-rounded";
import EmptyStarIcon from "~icons/material-symbols/star-outline-rounded";
import StarIcon from "~icons/material-symbols/star-rounded";
import type { MarketDeckId } from "../../core/net/contract/market";
import { runWithLogin } from "../../core/net/runWithLogin";
import { useAtomValue, useSetAtom, useStore } from "../../core/state/atom";
import { localTimeOf } from "../../core/text/localTime";
import type { Text } from "../../core/text/Text";
import { bottomControls } from "../../core/ui/bottomControls";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useSending } from "../../core/ui/useSending";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { PagedListView } from "../../core/ui/widgets/PagedListView";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { PublisherAvatar } from "./PublisherAvatar";
import { deckReviewsProvider } from "./reviews";
import { texts } from "./texts";

const stars = [1, 2, 3, 4, 5];

const ratingLabels: readonly Text[] = [
  texts.tapStars,
  { zh: "很差", en: "Very poor" },
  { zh: "较差", en: "Poor" },
  { zh: "一般", en: "Fair" },
  { zh: "不错", en: "Good" },
  { zh: "非常好", en: "Very good" },
];

function RatingStars({ rating }: { rating: number }) {
  const say = useText();
  const full = Math.round(rating);
  return (
    <span role="img" aria-label={say(texts.stars(full))} className="flex text-amber text-base">
      {stars.map((star) => (star <= full ? <StarIcon key={star} /> : <EmptyStarIcon key={star} />))}
    </span>
  );
}

/** The ratings of a deck, with a button to add one's own. */
export function DeckRatingSection({ deckId }: { deckId: MarketDeckId }) {
  const say = useText();
  const navigator = useNavigator();
  const container = useStore();
  const provider = deckReviewsProvider(deckId);
  const myRating = useAtomValue(provider.myRating);
  const { data: total = 0 } = useAtomValue(provider.reviews.total);
  const rate = () =>
    runWithLogin(container, () =>
      navigator.showSheet((close) => <DeckRatingSheet deckId={deckId} onDone={close} />),
    );
  return (
    <>
      <button
        type="button"
        onClick={rate}
        className="flex min-h-13 w-full items-center gap-3 rounded-2xl bg-brand-soft px-4 text-left font-semibold text-sm"
      >
        {myRating > 0 ? (
          <>
            {say(texts.myRating)} <RatingStars rating={myRating} />
          </>
        ) : (
          <>
            <EmptyStarIcon className="text-brand text-xl" />
            {say(texts.rateDeck)}
          </>
        )}
        <ForwardIcon className="ml-auto text-muted text-xl" />
      </button>
      {total > 0 && (
        <h2 className="mt-5 mb-2 px-1 font-bold text-base">
          {say(texts.allRatings)} <span className="font-medium text-muted text-sm">{total}</span>
        </h2>
      )}
      <PagedListView
        list={provider.reviews}
        estimatedHeight={62}
        empty={<EmptyState icon={<EmptyStarIcon />} title={say(texts.noRatings)} body={say(texts.beFirst)} />}
      >
        {({ user_name: name, user_avatar: avatar, rating, created_at: time }) => (
          <Card className="flex items-center gap-3 py-2.5!">
            <PublisherAvatar name={name || say(texts.anonymous)} avatar={avatar} className="size-8 text-sm" />
            <span className="min-w-0 flex-1">
              <span className="block truncate font-semibold text-sm">{name || say(texts.anonymous)}</span>
              <RatingStars rating={rating} />
            </span>
            <time className="text-muted text-xs">{localTimeOf(time).slice(0, 10)}</time>
          </Card>
        )}
      </PagedListView>
    </>
  );
}

function DeckRatingSheet({ deckId, onDone }: { deckId: MarketDeckId; onDone: () => void }) {
  const say = useText();
  const provider = deckReviewsProvider(deckId);
  const submit = useSetAtom(provider.submitRating);
  const [rating, setRating] = useState(useAtomValue(provider.myRating));
  const { isBusy, send } = useSending();

  async function submitRating() {
    const hasArrived = await send(() => submit(rating, ratingLabels[rating]!.zh), { done: texts.rated });
    if (hasArrived) onDone();
  }

  return (
    <Sheet
      title={say(texts.rateThis)}
      footer={
        <Button wide busy={isBusy} disabled={rating === 0} onClick={submitRating}>
          {say(texts.submitRating)}
        </Button>
      }
    >
      <p aria-live="polite" className="text-center font-semibold text-muted text-sm">
        {say(ratingLabels[rating]!)}
      </p>
      <div ref={bottomControls} className="mt-2 flex justify-center gap-1 text-[min(3rem,13vw)] text-amber">
        {stars.map((star) => (
          <button
            key={star}
            type="button"
            aria-label={say(texts.stars(star))}
            aria-pressed={star === rating}
            onClick={() => setRating(star)}
          >
            {star <= rating ? <StarIcon /> : <EmptyStarIcon />}
          </button>
        ))}
      </div>
    </Sheet>
  );
}
