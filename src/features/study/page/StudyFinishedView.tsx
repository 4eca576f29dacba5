import { useEffect, useMemo, useState } from "react";
import AddIcon from "~icons/material-symbols/add-card-outline-rounded";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { DeckId } from "../../../core/db/ids";
import { useAtomValue } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { clockProvider } from "../../../core/state/services";
import { presentTimeProvider } from "../../../core/state/todayProvider";
import { studyDayOf } from "../../../core/text/days";
import type { Text } from "../../../core/text/Text";
import { bottomControls } from "../../../core/ui/bottomControls";
import { commonTexts } from "../../../core/ui/commonTexts";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { Skeleton } from "../../../core/ui/widgets/Skeleton";
import { DailyCheckInRewardCard } from "../../economy/DailyCheckInRewardCard";
import { cardEditorPage } from "../../editor/pages";
import { deckImportPage } from "../../import/pages";
import { findLateExam } from "../../schedule/findLateExam";
import type { ExtendedStudyConfig } from "../../schedule/scheduleCards";
import { RatingDistributionChart } from "../../stats/RatingDistributionChart";
import { loadTodayStudySummary, type TodayStudySummary } from "../../stats/todayStudySummary";
import { type DailyCardSessionState, finishReasonOf } from "../session/DailyCardSessionState";
import { countCardsByState } from "./countCardsByState";
import { ExtraStudy, useExtraStudy } from "./ExtraStudy";
import { useStudyTitle } from "./StudyTitle";
import { texts } from "./texts";

interface StudyFinishedViewProps {
  state: DailyCardSessionState;
  onClose: () => void;
  /** Called after the learner has added cards. */
  onRestart: () => void;
  /** Starts a new session with other cards. Returns how many there are. */
  onExtendedStudy: (config: ExtendedStudyConfig) => Promise<number>;
}

/** Nobody reads the results longer. */
const longestReadingMs = 3_600_000;

/** Shows why the session has ended, the day's results, and options to study more. */
export function StudyFinishedView({ state, onClose, onRestart, onExtendedStudy }: StudyFinishedViewProps) {
  const say = useText();
  const navigator = useNavigator();
  const { deckId } = state;
  const reason = finishReasonOf(state);
  const isKeptBack = reason === "reviewLimitReached";
  const resultAtom = useMemo(
    () =>
      loaded(async (get) => {
        get(collectionChangeCounter);
        const database = get(appDatabaseProvider);
        const now = get(clockProvider).now();
        const [figures, cards] = await Promise.all([
          loadTodayStudySummary(database, now),
          countCardsByState(database, deckId),
        ]);
        const pace = { deckId, now, cardsPerDay: figures.cardCount };
        return { figures, cards, daysToExam: isKeptBack ? await findLateExam(database, pace) : undefined };
      }),
    [deckId, isKeptBack],
  );
  const { data, error } = useAtomValue(resultAtom);
  // Without any rating in this session, the learner came to study more. Below the results, a small phone
  // would not show these options.
  const [wantsExtraStudy] = useState(state.ratings.size === 0);
  const ways = useExtraStudy(onExtendedStudy);
  // Many learners leave this page open. The next morning, it would say that today's cards are done. At 4 a.m., a
  // new day begins as well, but somebody may be reading.
  const clock = useAtomValue(clockProvider);
  const [openedAt] = useState(() => clock.now());
  const now = useAtomValue(presentTimeProvider);
  const isNextDay =
    studyDayOf(now) > studyDayOf(openedAt) && now - openedAt > longestReadingMs && !state.isPreview;
  useEffect(() => {
    if (isNextDay) void navigator.backToHome();
  }, [isNextDay, navigator]);

  if (state.isPreview) return <PreviewFinished onClose={onClose} />;
  if (!data && error === undefined) return <Skeleton className="h-full" />;
  if (data?.cards.total === 0) return <NoCards deckId={deckId} onRestart={onRestart} />;
  const learning = data?.cards.learning ?? 0;
  const hasStudied = state.ratings.size > 0 || (data?.figures.cardCount ?? 0) > 0;
  const { title, notice } = headings(reason, state, hasStudied);
  const continueStudy = {
    allCompleted: undefined,
    newLimitReached: ways.pickCount,
    reviewLimitReached: ways.pickDays,
  }[reason];
  const extraStudy = <ExtraStudy ways={ways} hasNew={data?.cards.new !== 0} />;
  return (
    <div className="flex h-full flex-col bg-page pt-[env(safe-area-inset-top)]">
      <header className="flex min-h-13 shrink-0 justify-end px-2">
        <IconButton icon={<CloseIcon />} label={say(commonTexts.close)} onClick={onClose} />
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto overscroll-y-contain px-4 pb-6">
        <div className="mx-auto flex max-w-3xl flex-col gap-5">
          <div className="flex flex-col items-center text-center">
            <span className="mb-4 flex size-18 animate-[finished-in_500ms_var(--ease-out-back)] items-center justify-center rounded-full bg-brand-gradient text-4xl text-white shadow-lg">
              <CheckIcon />
            </span>
            <h1 ref={takeLostFocus} className="text-balance font-bold text-2xl">
              {say(title)}
            </h1>
            {learning > 0 && (
              <p className="mt-2 max-w-80 text-balance font-semibold text-sm">
                {say(texts.comeAgainLater(learning))}
              </p>
            )}
            {notice && <p className="mt-2 max-w-80 text-balance text-muted text-sm">{say(notice)}</p>}
            {data?.daysToExam && (
              <p className="mt-2 max-w-80 text-balance font-semibold text-sm">
                {say(texts.lateForExam(data.daysToExam))}
              </p>
            )}
          </div>
          {wantsExtraStudy && extraStudy}
          {data ? (
            <Figures figures={data.figures} />
          ) : (
            <p role="alert" className="text-center text-danger text-sm">
              {say(texts.statsFailed)}
            </p>
          )}
          {data && <DailyCheckInRewardCard />}
          {!wantsExtraStudy && extraStudy}
        </div>
      </main>
      <footer
        ref={bottomControls}
        className="mx-auto flex w-full max-w-3xl shrink-0 flex-col gap-2 px-4 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]"
      >
        <Button wide onClick={() => navigator.backToHome()}>
          {say(texts.backHome)}
        </Button>
        {continueStudy && (
          <Button wide kind="quiet" onClick={continueStudy}>
            {say(reason === "newLimitReached" ? texts.addNewCards : texts.reviewMore)}
          </Button>
        )}
      </footer>
    </div>
  );
}

function headings(
  reason: ReturnType<typeof finishReasonOf>,
  { remainingNewCount, remainingReviewCount }: DailyCardSessionState,
  hasStudied: boolean,
): { title: Text; notice?: Text } {
  switch (reason) {
    case "newLimitReached":
      return { title: texts.newLimitReached, notice: texts.newLimitNotice(remainingNewCount) };
    case "reviewLimitReached":
      return {
        title: texts.reviewLimitReached,
        notice: texts.reviewLimitNotice(remainingReviewCount, remainingNewCount > 0),
      };
    case "allCompleted":
      return { title: hasStudied ? texts.awesome : texts.nothingDue };
  }
}

function Figures({
  figures: { studyMinutes, cardCount, streakDays, answers },
}: {
  figures: TodayStudySummary;
}) {
  const say = useText();
  const columns = [
    { label: texts.studyTime, value: studyMinutes, unit: texts.minutes },
    { label: texts.completed, value: cardCount, unit: texts.cards },
    { label: texts.streak, value: streakDays, unit: texts.days },
  ];
  return (
    <Card>
      <dl className="-mx-3 grid grid-cols-3 divide-x divide-line/60 text-center">
        {columns.map(({ label, value, unit }) => (
          <div key={label.en} className="flex flex-col-reverse justify-end px-0.5">
            <dt className="mt-0.5 text-muted text-xs">{say(label)}</dt>
            <dd className="font-extrabold text-2xl tabular-nums">
              {value} <span className="font-medium text-muted text-xs">{say(unit(value))}</span>
            </dd>
          </div>
        ))}
      </dl>
      <div className="mt-4 border-line/60 border-t pt-3">
        <h2 className="mb-2 font-semibold text-muted text-sm">{say(texts.ratingDistribution)}</h2>
        <RatingDistributionChart answers={answers} />
      </div>
    </Card>
  );
}

/** Shown for an empty deck, with ways to add cards. */
function NoCards({ deckId, onRestart }: { deckId?: DeckId; onRestart: () => void }) {
  const say = useText();
  const navigator = useNavigator();
  // Starts to study when the learner returns with new cards.
  const write = () => navigator.push(cardEditorPage, { deckId }).then(onRestart);
  const importDeck = () => navigator.push(deckImportPage).then(onRestart);
  return (
    <Page title={useStudyTitle({ deckId })}>
      <EmptyState
        icon={<AddIcon />}
        title={say(texts.deckIsEmpty)}
        body={say(texts.deckIsEmptyBody)}
        action={
          <div className="flex flex-col gap-2">
            <Button onClick={write}>{say(texts.writeCard)}</Button>
            <Button kind="secondary" onClick={importDeck}>
              {say(texts.importDeck)}
            </Button>
          </div>
        }
      />
    </Page>
  );
}

function PreviewFinished({ onClose }: { onClose: () => void }) {
  const say = useText();
  return (
    <div className="flex h-full flex-col items-center justify-center gap-2 bg-page px-8 text-center">
      <span className="mb-3 flex size-18 items-center justify-center rounded-full bg-success-soft text-4xl text-success">
        <CheckIcon />
      </span>
      <h1 ref={takeLostFocus} className="font-bold text-xl">
        {say(texts.todayDone)}
      </h1>
      <p className="text-sm text-muted">{say(texts.seeYouTomorrow)}</p>
      <Button onClick={onClose} className="mt-4">
        {say(texts.backToDeck)}
      </Button>
    </div>
  );
}
