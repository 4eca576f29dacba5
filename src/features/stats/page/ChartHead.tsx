import type { ReactNode } from "react";
import DownIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import { useAtom } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { showChoiceSheet } from "../../../core/ui/navigator/showChoiceSheet";
import { useText } from "../../../core/ui/useText";
import { StatsRangeNotifier, statsRanges } from "../StatsRangeNotifier";
import { texts } from "./texts";

interface ChartHeadProps {
  icon: ReactNode;
  title: Text;
  /** The title of the sheet in which the learner chooses the range. */
  question?: Text;
}

/** The title of a chart, and the button that changes the range of all charts. */
export function ChartHead({ icon, title, question = texts.chooseRange }: ChartHeadProps) {
  const say = useText();
  const navigator = useNavigator();
  const [months, setMonths] = useAtom(StatsRangeNotifier);
  const choose = async () => {
    const chosen = await showChoiceSheet(navigator, {
      title: question,
      selected: months,
      options: statsRanges.map((value) => ({ value, title: texts.pastMonths(value) })),
    });
    if (chosen) setMonths(chosen);
  };
  return (
    <div className="mb-3 flex flex-wrap items-center justify-between gap-x-2 gap-y-1">
      <h2 className="flex min-w-0 flex-1 basis-32 items-center gap-1.5 font-bold text-sm">
        <span aria-hidden className="shrink-0 text-brand text-lg">
          {icon}
        </span>
        {say(title)}
      </h2>
      <button
        type="button"
        onClick={choose}
        className="relative inline-flex min-h-8 shrink-0 items-center gap-0.5 rounded-xl border border-line pr-1.5 pl-2.5 font-semibold text-muted text-xs after:absolute after:-inset-1.5 active:bg-raised"
      >
        {say(texts.pastMonths(months))}
        <DownIcon className="text-base" />
      </button>
    </div>
  );
}
