import CloseIcon from "~icons/material-symbols/close-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import PlayingIcon from "~icons/material-symbols/graphic-eq-rounded";
import ListenIcon from "~icons/material-symbols/headphones-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import { CardQueue } from "../../../core/db/AnkiCard";
import type { CardId, DeckId } from "../../../core/db/ids";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { ProgressBar } from "../../../core/ui/widgets/ProgressBar";
import { EnergyCounterChip } from "../../economy/EnergyCounterChip";
import { cardEditorPage } from "../../editor/pages";
import { musicPlayerPage } from "../pages";
import { ReviewTimerNotifier } from "../ReviewTimer";
import { useListening } from "../readAloud/useListening";
import { progressOf } from "../session/DailyCardSessionState";
import { StudyTitle, useStudyTitle } from "./StudyTitle";
import { showCardTools } from "./showCardTools";
import { ReviewCountdown, ThinkingSeconds } from "./ThinkingTimer";
import { texts } from "./texts";
import type { CurrentCard } from "./useCurrentCard";

interface StudyHeaderProps {
  current: CurrentCard;
  deckId?: DeckId;
  title?: string;
  /** Since the card was shown. */
  elapsedMs: () => number;
  onClose: () => void;
}

/** Title, timer and progress, with further actions for the card. */
export function StudyHeader({ current, deckId, title, elapsedMs, onClose }: StudyHeaderProps) {
  const say = useText();
  const navigator = useNavigator();
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const timeLimit = useAtomValue(ReviewTimerNotifier);
  const isPlaying = useListening()?.isPlaying;
  const name = useStudyTitle({ deckId, title });
  const { state, item, hand, hasRating, showing } = current;
  const { count, passed } = progressOf(state);
  const place = Math.min(passed + 1, count);
  const hasReviews = state.queue.some(({ card }) => card.queue === CardQueue.review);
  const isThinking = item !== undefined && !hasRating && !hand.isFlipped && !hand.isLeftToLearner;
  const listenFrom = (cardId: CardId) => {
    const cardIds = [...new Set([...state.queue.map(({ card }) => card.id), ...state.pendingIds])];
    navigator.push(musicPlayerPage, { cards: { title: name, cardIds, start: cardIds.indexOf(cardId) } });
  };
  return (
    <header className="mx-auto w-full max-w-3xl shrink-0">
      <div className="@container flex min-h-13 items-center gap-1 px-2 py-1">
        <IconButton icon={<CloseIcon />} label={say(commonTexts.close)} onClick={onClose} />
        <StudyTitle title={name} isTrial={state.isPreview} />
        <span className="flex flex-col items-end whitespace-nowrap px-1 last:pr-2 font-bold text-sm text-muted tabular-nums">
          {timeLimit > 0
            ? isThinking && (
                <ReviewCountdown
                  key={showing}
                  elapsedMs={elapsedMs}
                  seconds={timeLimit}
                  onEnd={current.endTime}
                />
              )
            : item?.showTimer && (
                <ThinkingSeconds
                  key={showing}
                  elapsedMs={elapsedMs}
                  isStopped={item.options.stopTimerOnAnswer && (hand.isFlipped || hand.turns > 0)}
                />
              )}
          {count > 0 && (
            <span>
              {place} / {count}
            </span>
          )}
        </span>
        {item && !state.isPreview && (
          <>
            <IconButton
              icon={isPlaying ? <PlayingIcon /> : <ListenIcon />}
              label={say(isPlaying ? texts.listening : texts.listen)}
              className="@max-[20rem]:hidden"
              onClick={() => listenFrom(item.card.id)}
            />
            <IconButton
              icon={<EditIcon />}
              label={say(texts.edit)}
              onClick={() => navigator.push(cardEditorPage, { cardId: item.card.id })}
            />
          </>
        )}
        {!state.isPreview && (deckId !== undefined || (item && (hasAi || item.isBeautified))) && (
          <IconButton
            icon={<TuneIcon />}
            label={say(texts.more)}
            onClick={() => showCardTools(navigator, { item, deckId })}
          />
        )}
      </div>
      <div className="flex items-center gap-2 px-4">
        <ProgressBar
          label={say(texts.progress)}
          value={count ? place / count : 0}
          className={classes("h-1 flex-1", hasReviews && "*:bg-teal")}
        />
        {!state.isPreview && (
          <>
            <EnergyCounterChip asset="energy" />
            <EnergyCounterChip asset="gem" />
          </>
        )}
      </div>
    </header>
  );
}
