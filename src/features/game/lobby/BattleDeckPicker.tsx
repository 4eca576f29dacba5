import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import EmptyIcon from "~icons/material-symbols/inbox-outline-rounded";
import UncheckedIcon from "~icons/material-symbols/radio-button-unchecked";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { publicDecks } from "../../../core/net/contract/market";
import { networkErrorMessage } from "../../../core/net/networkErrorMessage";
import { useAtom, useStore } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { reload } from "../../../core/state/reload";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { PullToRefresh } from "../../../core/ui/widgets/PullToRefresh";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { DeckCover } from "../../market/DeckCover";
import { type MarketDeck, readMarketDeck } from "../../market/MarketDeck";
import type { BattleDeck } from "../match/battleDeckSelection";
import { texts } from "../texts";

/** Decks in all languages: two friends need the same deck, even if their phones use different languages. */
export const battleDeckListProvider = loaded(async (get) => {
  const request = { page: 1, size: 100, sort: "hot", any_language: 1 } as const;
  return (await get(apiClientProvider).call(publicDecks, request)).map(readMarketDeck);
});

/** A match needs two questions. Those of a new deck may not be counted yet. */
const minQuestions = 2;

interface BattleDeckPickerProps {
  selectedId?: number;
  onPick: (deck: BattleDeck) => void;
}

/** Lists the decks of the market. Others cannot be played: all players need the same questions. */
export function BattleDeckPicker({ selectedId, onPick }: BattleDeckPickerProps) {
  const say = useText();
  const container = useStore();
  const [{ data: decks, error }, retry] = useAtom(battleDeckListProvider);
  return (
    <Sheet title={say(texts.deckTitle)}>
      {/* Pulling down refreshes the list instead of closing the sheet. */}
      <div data-base-ui-swipe-ignore className="-mx-4 h-[55dvh]">
        <PullToRefresh onRefresh={() => reload(container, [battleDeckListProvider])}>
          <div className="px-4 pb-2">
            {error !== undefined ? (
              <EmptyState
                title={say(networkErrorMessage(error, texts.decksFailed))}
                action={
                  <Button kind="secondary" onClick={retry}>
                    {say(commonTexts.retry)}
                  </Button>
                }
              />
            ) : !decks ? (
              <ListSkeleton />
            ) : decks.length === 0 ? (
              <EmptyState icon={<EmptyIcon />} title={say(texts.noDecks)} />
            ) : (
              <ul className="flex flex-col gap-2.5">
                {decks.map((deck) => (
                  <li key={deck.id}>
                    <DeckRow
                      deck={deck}
                      isSelected={Number(deck.id) === selectedId}
                      onPick={() =>
                        onPick({ id: Number(deck.id), title: deck.name, questions: deck.questionCount })
                      }
                    />
                  </li>
                ))}
              </ul>
            )}
          </div>
        </PullToRefresh>
      </div>
    </Sheet>
  );
}

function DeckRow({
  deck,
  isSelected,
  onPick,
}: {
  deck: MarketDeck;
  isSelected: boolean;
  onPick: () => void;
}) {
  const say = useText();
  const isUnplayable = deck.cardCount < 1 || (deck.questionCount ?? minQuestions) < minQuestions;
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      disabled={isUnplayable}
      onClick={onPick}
      className={classes(
        "flex w-full items-center gap-3 rounded-2xl border p-2.5 text-left transition duration-150 active:scale-98 disabled:opacity-45",
        isSelected ? "border-brand bg-brand-soft" : "border-line bg-surface",
      )}
    >
      <DeckCover deck={deck} className="size-12 shrink-0 rounded-xl" />
      <span className="flex min-w-0 flex-1 flex-col items-start gap-1">
        <span className="line-clamp-2 font-bold text-base leading-tight">{deck.name}</span>
        <span className="flex gap-1.5">
          <Chip>{say(texts.cardCount(deck.cardCount))}</Chip>
          {isUnplayable && <Chip tone="danger">{say(texts.unavailable)}</Chip>}
        </span>
      </span>
      {isSelected ? (
        <CheckIcon className="shrink-0 text-2xl text-brand" />
      ) : (
        !isUnplayable && <UncheckedIcon className="shrink-0 text-2xl text-muted/50" />
      )}
    </button>
  );
}
