import { useEffect } from "react";
import TasksIcon from "~icons/material-symbols/assignment-rounded";
import StreakIcon from "~icons/material-symbols/local-fire-department-rounded";
import CoursesIcon from "~icons/material-symbols/trending-up-rounded";
import { AuthNotifier, isLoggedInProvider } from "../../core/net/AuthNotifier";
import { StartupTrace } from "../../core/StartupTrace";
import { atom, useAtom, useAtomValue, useSetAtom, useStore } from "../../core/state/atom";
import { currentTabIndexProvider, libraryTab } from "../../core/state/currentTabIndexProvider";
import type { LoadedAtom } from "../../core/state/loaded";
import { reload } from "../../core/state/reload";
import { presentTimeProvider, todayProvider } from "../../core/state/todayProvider";
import { useReloadOnShow } from "../../core/state/useReloadOnShow";
import { classes } from "../../core/ui/classes";
import { ErrorBoundary } from "../../core/ui/ErrorBoundary";
import { lazyComponent } from "../../core/ui/lazyComponent";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useIsDrawn } from "../../core/ui/useIsDrawn";
import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { PullToRefresh } from "../../core/ui/widgets/PullToRefresh";
import { Skeleton } from "../../core/ui/widgets/Skeleton";
import { myCardsViewModeProvider } from "../../features/browser/cards/myCardsViewModeProvider";
import { advancingCoursesProvider, todayDeckTasksProvider } from "../../features/decks/deckStudyPlan";
import { studyDeck } from "../../features/decks/openDeck";
import { EnergyCounterChip } from "../../features/economy/EnergyCounterChip";
import { syncFromServer } from "../../features/economy/syncFromServer";
import { myCoursesPage } from "../../features/market/pages";
import { type DeckDue, hasCardsLeft, nothingDue } from "../../features/schedule/deckDue";
import { deckDueProvider } from "../../features/schedule/deckDueProvider";
import { allDecks } from "../../features/schedule/decksToday";
import { homeStatsProvider } from "../../features/stats/homeStatsProvider";
import { statisticsScreen } from "../../features/stats/pages";
import { dailyCardPage } from "../../features/study/pages";
import { unreadNotificationCountProvider } from "../../features/support/messages/NotificationApi";
import { messageCentrePage } from "../../features/support/pages";
import { DeckTaskCard } from "./DeckTaskCard";
import { HomeCourseRow } from "./HomeCourseRow";
import { MessageBellButton } from "./MessageBellButton";
import { SectionHead } from "./SectionHead";
import { SectionLink } from "./SectionLink";
import { TodayGoalCard } from "./TodayGoalCard";
import { texts } from "./texts";
import { WeekStrip } from "./WeekStrip";

/** Loaded only if the collection has no cards. */
export const FirstDeckCard = lazyComponent(async () => (await import("./FirstDeckCard")).FirstDeckCard);
/** Both are loaded only if no course is in progress. */
const AccountDecksSection = lazyComponent(
  async () => (await import("./AccountDecksSection")).AccountDecksSection,
);
const RecommendedSection = lazyComponent(
  async () => (await import("./RecommendedSection")).RecommendedSection,
);

const shownTasks = 5;
const shownCourses = 4;
/** How many a phone shows before the learner scrolls. The others are rendered afterwards. */
const tasksInSight = 2;
const coursesInSight = 1;

/** What to study today, and the recent progress. */
export function HomeTab({ onReady }: { onReady: () => void }) {
  const container = useStore();
  useDataReady(onReady);
  return (
    <PullToRefresh
      onRefresh={() => {
        // Not awaited, since they take long without a network. All other data is on this device.
        void container.set(unreadNotificationCountProvider);
        void container.set(syncFromServer);
        return reload(container, shownData);
      }}
    >
      <div className="@container mx-auto flex max-w-3xl flex-col gap-4 px-4 pt-3 pb-32">
        <HomeHeader />
        <GoalSection />
        <WeekSection />
        <TasksSection />
        <CoursesSection />
      </div>
    </PullToRefresh>
  );
}

function greetingForHour(now: number) {
  const hour = new Date(now).getHours();
  if (hour < 12) return texts.goodMorning;
  return hour < 18 ? texts.goodAfternoon : texts.goodEvening;
}

function HomeHeader() {
  const say = useText();
  const now = useAtomValue(presentTimeProvider);
  const { data: stats, error } = useAtomValue(homeStatsProvider);
  const isCounting = !stats && error === undefined;
  const { user } = useAtomValue(AuthNotifier);
  const navigator = useNavigator();
  const { data: unread = 0 } = useAtomValue(unreadNotificationCountProvider);
  useReloadOnShow(unreadNotificationCountProvider);
  return (
    <header className="flex items-center gap-2">
      <span className="@max-[18rem]:hidden shrink-0 rounded-full bg-brand-gradient p-0.5">
        <img src="/icon-192.png" alt="" className="size-10 rounded-full border-2 border-page" />
      </span>
      <span className="flex min-w-0 flex-col items-start gap-1">
        <h1 className="max-w-full text-balance break-words font-black text-xl tracking-tight">
          {say(texts.greeting(greetingForHour(now), user?.username))} 👋
        </h1>
        <span className={classes("flex max-w-full flex-wrap items-center gap-1", isCounting && "invisible")}>
          <Chip tone="warning" icon={<StreakIcon className="text-sm" />}>
            {say(texts.streak(stats?.streakDays ?? 0))}
          </Chip>
          <EnergyCounterChip asset="energy" />
          <EnergyCounterChip asset="gem" />
        </span>
      </span>
      <span className="ml-auto self-start">
        <MessageBellButton unreadCount={unread} onTap={() => navigator.push(messageCentrePage)} />
      </span>
    </header>
  );
}

const goalOf = (today: DeckDue) => ({
  doneCount: Math.min(today.answered, today.target),
  goalCount: today.target,
  dueCount: today.remaining.review,
  learningCount: today.remaining.learning,
  newCount: today.remaining.new,
  isDone: !hasCardsLeft(today),
});

function GoalSection() {
  const navigator = useNavigator();
  const [{ data, error }, retry] = useAtom(deckDueProvider);
  if (!data && error === undefined) return <Skeleton className="h-41" />;
  const today = data?.get(allDecks) ?? nothingDue;
  if (data && today.total === 0) return <FirstDeckCard />;
  return (
    <TodayGoalCard
      {...goalOf(today)}
      isKnown={data !== undefined}
      hasFailed={error !== undefined}
      onTap={() => navigator.push(dailyCardPage, {})}
      onRetry={retry}
    />
  );
}

function WeekSection() {
  const navigator = useNavigator();
  const today = useAtomValue(todayProvider);
  const { data, error } = useAtomValue(homeStatsProvider);
  if (!data && error === undefined) return <Skeleton className="h-28" />;
  return (
    <WeekStrip
      dailyReviews={data?.weeklyReviewCounts ?? []}
      today={today}
      onOpenStatistics={() => navigator.push(statisticsScreen)}
    />
  );
}

/** Opens the list of all decks, which has the rest of a section. */
function AllDecksLink({ children }: { children: string }) {
  const openTab = useSetAtom(currentTabIndexProvider);
  const showInLibrary = useSetAtom(myCardsViewModeProvider);
  return (
    <SectionLink
      onTap={() => {
        showInLibrary("wordList");
        openTab(libraryTab);
      }}
    >
      {children}
    </SectionLink>
  );
}

function TasksSection() {
  const say = useText();
  const { data: tasks = [] } = useAtomValue(todayDeckTasksProvider);
  const study = useSetAtom(studyDeck);
  const isDrawn = useIsDrawn(tasks.length > 0);
  if (tasks.length === 0) return null;
  return (
    <section>
      <SectionHead icon={<TasksIcon />} title={say(texts.todaysTasks)}>
        <AllDecksLink>{say(texts.all)}</AllDecksLink>
      </SectionHead>
      <ul
        // Remounts the list for a new first deck. Otherwise the browser keeps the former one in view.
        key={tasks[0]?.deckId}
        className="-mx-4 mt-1 flex snap-x scroll-px-4 gap-3 overflow-x-auto px-4 py-1.5 [scrollbar-width:none]"
      >
        {tasks.slice(0, isDrawn ? shownTasks : tasksInSight).map((task) => (
          <li key={task.deckId} className="flex w-[min(12.25rem,72vw)] shrink-0 snap-start *:h-full">
            <DeckTaskCard task={task} onTap={() => study({ id: task.deckId, name: task.name })} />
          </li>
        ))}
      </ul>
    </section>
  );
}

function CoursesSection() {
  const say = useText();
  const navigator = useNavigator();
  const isLoggedIn = useAtomValue(isLoggedInProvider);
  const { data: courses, error } = useAtomValue(advancingCoursesProvider);
  const hasCards = (useAtomValue(deckDueProvider).data?.get(allDecks)?.total ?? 0) > 0;
  const study = useSetAtom(studyDeck);
  const isDrawn = useIsDrawn(!!courses);
  if (!courses) return error === undefined ? <Skeleton className="h-36" /> : null;
  // Learners without cards see `FirstDeckCard` above.
  const recommended = hasCards ? <RecommendedSection /> : null;
  if (courses.length === 0)
    return (
      // Today's cards can be studied without these sections, whose code may not arrive in a weak network.
      <ErrorBoundary fallback={() => null}>
        {isLoggedIn ? <AccountDecksSection otherwise={recommended} /> : recommended}
      </ErrorBoundary>
    );
  return (
    <section>
      <SectionHead icon={<CoursesIcon />} title={say(texts.inProgress)}>
        {isLoggedIn ? (
          <SectionLink onTap={() => navigator.push(myCoursesPage)}>{say(texts.allCourses)}</SectionLink>
        ) : (
          courses.length > shownCourses && <AllDecksLink>{say(texts.allCourses)}</AllDecksLink>
        )}
      </SectionHead>
      <ul className="mt-2.5 flex flex-col gap-2.5">
        {courses.slice(0, isDrawn ? shownCourses : coursesInSight).map((course) => (
          <li key={course.deckId}>
            <HomeCourseRow course={course} onTap={() => study({ id: course.deckId, name: course.name })} />
          </li>
        ))}
      </ul>
    </section>
  );
}

const shownData: readonly LoadedAtom<unknown>[] = [
  deckDueProvider,
  homeStatsProvider,
  todayDeckTasksProvider,
  advancingCoursesProvider,
];
const isHomeReady = atom((get) => shownData.every((source) => get(source).data !== undefined));

/** Logs the end of the start and calls `onReady` once all data of this tab is loaded. */
function useDataReady(onReady: () => void) {
  const isReady = useAtomValue(isHomeReady);
  useEffect(() => {
    if (!isReady) return;
    StartupTrace.markOnce("home.dataReady", "首页数据全部就绪");
    StartupTrace.dump("首页数据就绪");
    onReady();
  }, [isReady, onReady]);
}
