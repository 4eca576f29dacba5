import { type ReactNode, useState } from "react";
import OverviewIcon from "~icons/material-symbols/dashboard-outline-rounded";
import MemoryIcon from "~icons/material-symbols/psychology-outline-rounded";
import EfficiencyIcon from "~icons/material-symbols/timer-outline-rounded";
import { useAtomValue, useStore } from "../../../core/state/atom";
import { reload } from "../../../core/state/reload";
import type { Text } from "../../../core/text/Text";
import { Page } from "../../../core/ui/navigator/Page";
import { useText } from "../../../core/ui/useText";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { averageReactionSeconds, hourSpan, inPercent, noFigure, peakHour } from "../figures";
import type { StudyTotals } from "../statsJobs";
import { stubbornCountProvider } from "../stubbornCountProvider";
import { type StudyOverview, studyOverviewProvider } from "../studyOverviewProvider";
import { type RangeStats, studyStatsProvider } from "../studyStatsProvider";
import { studyTotalsProvider } from "../studyTotalsProvider";
import { ForgettingCurveSection } from "./ForgettingCurveSection";
import { HourlyEfficiencySection } from "./HourlyEfficiencySection";
import { NothingYet, type StatisticsTab } from "./NothingYet";
import { ReactionTimeByRatingCard } from "./ReactionTimeByRatingCard";
import { ReviewTypeBreakdownCard } from "./ReviewTypeBreakdownCard";
import { StreakCard } from "./StreakCard";
import { SummaryFiguresGrid } from "./SummaryFiguresGrid";
import { TrendPagerCard } from "./TrendPagerCard";
import { TwoFigureCard } from "./TwoFigureCard";
import { texts } from "./texts";

const tabs: readonly { value: StatisticsTab; icon: ReactNode; label: Text }[] = [
  { value: "overview", icon: <OverviewIcon />, label: texts.overview },
  { value: "memory", icon: <MemoryIcon />, label: texts.memory },
  { value: "efficiency", icon: <EfficiencyIcon />, label: texts.efficiency },
];

/** Statistics from the learner's own review log. */
export function StatisticsScreen() {
  const say = useText();
  const container = useStore();
  const [tab, setTab] = useState<StatisticsTab>("overview");
  const refresh = () => reload(container, [studyOverviewProvider, studyStatsProvider, studyTotalsProvider]);
  return (
    <Page
      title={say(texts.statistics)}
      view={tab}
      subheader={
        <SegmentedSwitch
          label={say(texts.statistics)}
          options={tabs.map((segment) => ({ ...segment, label: say(segment.label) }))}
          value={tab}
          onChange={setTab}
        />
      }
      onRefresh={refresh}
    >
      <div className="flex flex-col gap-4">
        <TabContent tab={tab} onRetry={refresh} />
      </div>
    </Page>
  );
}

function TabContent({ tab, onRetry }: { tab: StatisticsTab; onRetry: () => void }) {
  const say = useText();
  const { data: overview, error } = useAtomValue(studyOverviewProvider);
  const { data: stats, error: statsError } = useAtomValue(studyStatsProvider);
  const { data: totals, error: totalsError } = useAtomValue(studyTotalsProvider);
  const failure = error ?? statsError ?? totalsError;
  if (failure !== undefined)
    return <ErrorView title={say(texts.loadFailed)} error={failure} onRetry={onRetry} />;
  if (!overview) return <ListSkeleton />;
  if (!overview.hasReviews) return <NothingYet tab={tab} overview={overview} />;
  if (tab === "overview") return <OverviewTab overview={overview} totals={totals} />;
  if (!stats) return <ListSkeleton />;
  return tab === "memory" ? (
    <LoadedView of={stubbornCountProvider}>
      {(stubbornCount) => <MemoryTab stubbornCount={stubbornCount} stats={stats} />}
    </LoadedView>
  ) : (
    <EfficiencyTab stats={stats} />
  );
}

function OverviewTab({ overview, totals }: { overview: StudyOverview; totals?: StudyTotals }) {
  return (
    <>
      <StreakCard streakDays={overview.streakDays} />
      <SummaryFiguresGrid overview={overview} totals={totals} />
      <TrendPagerCard overview={overview} />
    </>
  );
}

function MemoryTab({ stubbornCount, stats }: { stubbornCount: number; stats: RangeStats }) {
  const say = useText();
  return (
    <>
      <TwoFigureCard
        figures={[
          {
            title: texts.trueRetention,
            value: stats.trueRetention === undefined ? noFigure : inPercent(stats.trueRetention),
            look: "text-brand",
          },
          {
            title: texts.stubbornCards,
            value: say(texts.cards(stubbornCount)),
            look: stubbornCount > 0 ? "text-danger" : "text-muted",
          },
        ]}
      />
      <ForgettingCurveSection {...stats} />
      <ReviewTypeBreakdownCard {...stats} />
    </>
  );
}

function EfficiencyTab({ stats }: { stats: RangeStats }) {
  const say = useText();
  const peak = peakHour(stats.hourlyRetention);
  const reaction = averageReactionSeconds(stats.reactionTimeByEase);
  return (
    <>
      <TwoFigureCard
        figures={[
          {
            title: texts.peakTime,
            value: peak === undefined ? say(texts.noData) : hourSpan(peak),
            look: "text-warning",
          },
          {
            title: texts.reactionTime,
            value: reaction === undefined ? `${noFigure}s` : `${reaction.toFixed(1)}s`,
            look: "text-teal",
          },
        ]}
      />
      <HourlyEfficiencySection {...stats} />
      <ReactionTimeByRatingCard {...stats} />
    </>
  );
}
