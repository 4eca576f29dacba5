import { type ReactNode, useState } from "react";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { texts } from "./texts";
import { useSwipe } from "./useSwipe";

interface TrendPagerCardProps {
  /** Two charts of the same days. */
  pages: readonly [TrendPage, TrendPage];
}

interface TrendPage {
  title: Text;
  content: ReactNode;
}

/** One of two charts; a swipe or a dot leads to the other. */
export function TrendPagerCard({ pages }: TrendPagerCardProps) {
  const say = useText();
  const [shown, setShown] = useState(0);
  const swipe = useSwipe((step) => setShown(step > 0 ? 1 : 0));
  const line = "h-px flex-1 bg-line";
  return (
    <Card className="overflow-hidden" {...swipe}>
      <div role="tablist" aria-label={say(texts.trends)} className="-mt-3 mb-1 flex items-center gap-1">
        <span className={line} />
        {pages.map(({ title }, page) => (
          <button
            key={title.en}
            type="button"
            role="tab"
            aria-label={say(title)}
            aria-selected={page === shown}
            onClick={() => setShown(page)}
            className="flex size-9 items-center justify-center"
          >
            <span
              className={classes(
                "h-1.5 rounded-full transition-all duration-250",
                page === shown ? "w-4 bg-brand" : "w-1.5 bg-muted/40",
              )}
            />
          </button>
        ))}
        <span className={line} />
      </div>
      <div
        key={shown}
        role="tabpanel"
        className={classes(
          "transition duration-280 ease-out-soft starting:opacity-0",
          shown === 1 ? "starting:translate-x-[15%]" : "starting:-translate-x-[15%]",
        )}
      >
        {pages[shown]!.content}
      </div>
    </Card>
  );
}
