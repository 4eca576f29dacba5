import { useState } from "react";
import { Card } from "../../../core/ui/widgets/Card";
import { SwipePager } from "../../../core/ui/widgets/SwipePager";
import type { StudyOverview } from "../studyOverviewProvider";
import { DailyReviewsChart } from "./DailyReviewsChart";
import { StudyHeatmap } from "./StudyHeatmap";

const charts = [DailyReviewsChart, StudyHeatmap];

/** The reviews per day, as a line chart and as a heatmap. */
export function TrendPagerCard({ overview }: { overview: StudyOverview }) {
  const [pageIndex, setPageIndex] = useState(0);
  return (
    <Card className="px-0">
      <SwipePager count={charts.length} index={pageIndex} onChange={setPageIndex} className="px-4">
        {(page) => {
          const Chart = charts[page]!;
          return <Chart overview={overview} />;
        }}
      </SwipePager>
    </Card>
  );
}
