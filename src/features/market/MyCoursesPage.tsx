import { useState } from "react";
import LockIcon from "~icons/material-symbols/lock-outline";
import CoursesIcon from "~icons/material-symbols/menu-book-outline-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import SearchOffIcon from "~icons/material-symbols/search-off-rounded";
import { isLoggedInProvider } from "../../core/net/AuthNotifier";
import { loginPage } from "../../core/net/loginPage";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import { currentTabIndexProvider, marketTab } from "../../core/state/currentTabIndexProvider";
import { useReloadOnShow } from "../../core/state/useReloadOnShow";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { FactLine } from "../../core/ui/widgets/FactLine";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { learntPercent, nothingDue } from "../schedule/deckDue";
import { dailyCardPage } from "../study/pages";
import { DeckCover } from "./DeckCover";
import { courseStatus, isCompleted, type MyCourse, myCoursesProvider } from "./myCourses";
import { deckDetailPage } from "./pages";
import { texts } from "./texts";

/** The learner's market decks, with the progress on this phone. */
export function MyCoursesPage() {
  const say = useText();
  const navigator = useNavigator();
  const isLoggedIn = useAtomValue(isLoggedInProvider);
  return (
    <Page title={say(texts.myCourses)}>
      {isLoggedIn ? (
        <Courses />
      ) : (
        <EmptyState
          icon={<LockIcon />}
          title={say(texts.loginForCourses)}
          body={say(texts.loginForCoursesDetail)}
          action={<Button onClick={() => navigator.push(loginPage)}>{say(texts.logIn)}</Button>}
        />
      )}
    </Page>
  );
}

const filters = {
  all: () => true,
  learning: (course: MyCourse) => course.stats !== undefined && !isCompleted(course),
  completed: isCompleted,
};

function Courses() {
  const say = useText();
  const navigator = useNavigator();
  const openTab = useSetAtom(currentTabIndexProvider);
  const [keyword, setKeyword] = useState("");
  const [filter, setFilter] = useState<keyof typeof filters>("all");
  const { data } = useAtomValue(myCoursesProvider);
  // A deck may have been installed meanwhile.
  useReloadOnShow(myCoursesProvider);

  const searchedName = keyword.trim().toLowerCase();
  return (
    <div className="flex flex-col gap-4">
      {data && data.length > 0 && (
        <SearchField value={keyword} onChange={setKeyword} placeholder={say(texts.searchCourses)} />
      )}
      <LoadedView of={myCoursesProvider}>
        {(courses) => {
          if (courses.length === 0)
            return (
              <EmptyState
                icon={<CoursesIcon />}
                title={say(texts.noCourses)}
                body={say(texts.noCoursesDetail)}
                action={
                  <Button
                    onClick={async () => {
                      await navigator.backToHome();
                      openTab(marketTab);
                    }}
                  >
                    {say(texts.toMarket)}
                  </Button>
                }
              />
            );
          const found = courses.filter(({ deck }) => deck.name.toLowerCase().includes(searchedName));
          const shown = found.filter(filters[filter]);
          return (
            <>
              {!searchedName && <Summary courses={courses} />}
              <SegmentedSwitch
                label={say(texts.shownCourses)}
                options={(["all", "learning", "completed"] as const).map((value) => ({
                  value,
                  label: say(texts[value]),
                }))}
                value={filter}
                onChange={setFilter}
              />
              {found.length === 0 ? (
                <EmptyState
                  icon={<SearchOffIcon />}
                  title={say(texts.noMatchingCourses)}
                  body={say(texts.noMatchingCoursesDetail(keyword.trim()))}
                />
              ) : (
                shown.length === 0 && (
                  <EmptyState
                    icon={<CoursesIcon />}
                    title={say(filter === "learning" ? texts.noneLearning : texts.noneCompleted)}
                    body={filter === "completed" && say(texts.completedMeans)}
                  />
                )
              )}
              <ul className="flex flex-col gap-2.5">
                {shown.map((course) => (
                  <li key={course.deck.id}>
                    <CourseRow
                      course={course}
                      onTap={() =>
                        navigator.push(deckDetailPage, { deckId: course.deck.id, deck: course.deck })
                      }
                    />
                  </li>
                ))}
              </ul>
            </>
          );
        }}
      </LoadedView>
    </div>
  );
}

function Summary({ courses }: { courses: readonly MyCourse[] }) {
  const say = useText();
  const navigator = useNavigator();
  const sum = (count: (stats: typeof nothingDue) => number) =>
    courses.reduce((total, { stats = nothingDue }) => total + count(stats), 0);
  return (
    <Card className="flex flex-wrap items-center justify-between gap-3 p-4">
      <span className="min-w-0 flex-[1_1_9rem]">
        <span className="block text-muted text-xs">{say(texts.enrolled)}</span>
        <span className="block font-extrabold text-lg">{say(texts.courses(courses.length))}</span>
        <FactLine className="text-muted text-sm tabular-nums">
          {say(
            texts.courseFigures(
              sum((stats) => stats.available.review),
              sum((stats) => stats.learnt),
            ),
          )}
        </FactLine>
      </span>
      <Button icon={<PlayIcon className="text-xl" />} onClick={() => navigator.push(dailyCardPage, {})}>
        {say(texts.practise)}
      </Button>
    </Card>
  );
}

function CourseRow({ course, onTap }: { course: MyCourse; onTap: () => void }) {
  const say = useText();
  const { deck, stats } = course;
  const percent = learntPercent(stats ?? nothingDue);
  const { status, action } = courseStatus(course);
  return (
    <Card onClick={onTap} className="flex items-center gap-3 p-3!">
      <DeckCover deck={deck} className="size-14 shrink-0 rounded-xl" />
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-bold text-base leading-snug">{deck.name}</span>
        <span className="mt-0.5 mb-2 flex flex-wrap justify-between gap-x-2 text-muted text-xs tabular-nums">
          <span className="font-semibold">{say(status)}</span>
          {stats ? say(texts.learned(stats.learnt, stats.total)) : say(texts.cards(deck.cardCount))}
        </span>
        <span className="flex items-center gap-2 text-xs tabular-nums">
          <ProgressBar label={say(texts.myCourses)} value={percent / 100} className="flex-1" />
          <span className="font-semibold">{percent}%</span>
        </span>
      </span>
      <span className="shrink-0 rounded-full bg-brand-soft px-3 py-1.5 font-bold text-brand text-xs">
        {say(action)}
      </span>
    </Card>
  );
}
