import type { ReactNode } from "react";
import ChartIcon from "~icons/material-symbols/monitoring-rounded";
import type { Text } from "../../../core/text/Text";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { dailyCardPage } from "../../study/pages";
import type { StudyOverview } from "../studyOverviewProvider";
import { DailyReviewsChart } from "./DailyReviewsChart";
import { ForgettingCurveSection } from "./ForgettingCurveSection";
import { HourlyEfficiencySection } from "./HourlyEfficiencySection";
import { texts } from "./texts";

export type StatisticsTab = "overview" | "memory" | "efficiency";

const bodies: Record<StatisticsTab, Text> = {
  overview: texts.overviewToCome,
  memory: texts.memoryToCome,
  efficiency: texts.efficiencyToCome,
};

/** Charts with made-up data. */
const examples: Record<StatisticsTab, (overview: StudyOverview) => ReactNode> = {
  overview: (overview) => (
    <Card>
      <DailyReviewsChart
        overview={{
          ...overview,
          dailyReviewCounts: overview.dailyReviewCounts.map((_, day) =>
            Math.round(24 + 14 * Math.sin(day / 4)),
          ),
        }}
      />
    </Card>
  ),
  memory: ({ months }) => (
    <ForgettingCurveSection
      months={months}
      forgettingCurvePoints={[0, 0.2, 0.4, 0.6, 0.8, 1].map((share) => ({
        days: share * months * 30,
        retentionRate: 0.96 - 0.22 * share,
        count: 1,
      }))}
    />
  ),
  efficiency: () => (
    <HourlyEfficiencySection
      hourlyRetention={Array.from(
        { length: 24 },
        (_, hour) => Math.max(0, Math.sin((hour - 5) / 5.6)) * 0.94,
      )}
    />
  ),
};

/** Shown before the first review: explains the tab with an example chart. Zeros would look like failure. */
export function NothingYet({ tab, overview }: { tab: StatisticsTab; overview: StudyOverview }) {
  const say = useText();
  const navigator = useNavigator();
  return (
    <>
      <EmptyState
        icon={<ChartIcon />}
        title={say(texts.nothingYet)}
        body={say(bodies[tab])}
        action={<Button onClick={() => navigator.push(dailyCardPage, {})}>{say(texts.startStudying)}</Button>}
      />
      <div inert aria-hidden>
        <p className="mb-2 text-center font-semibold text-muted text-xs">{say(texts.example)}</p>
        <div className="opacity-45 grayscale">{examples[tab](overview)}</div>
      </div>
    </>
  );
}
