import type { Ref } from "react";
import { classes } from "../../../core/ui/classes";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { AnkiCardViewer } from "../../render/view/AnkiCardViewer";

interface CardPreviewProps {
  ref?: Ref<HTMLDivElement>;
  item: DailyCardItem;
  className?: string;
}

/** The front of a card, in small; what is short stands in the middle. */
export function CardPreview({ ref, item, className }: CardPreviewProps) {
  return (
    <div
      ref={ref}
      inert
      className={classes(
        "overflow-hidden text-base [&_.card-preview]:flex [&_.card-preview]:flex-col [&_.card-preview]:justify-center-safe",
        "[&_.card-text:not([data-length=text])]:text-center",
        className,
      )}
    >
      <AnkiCardViewer sides={item.rendered} isAnswerSide={false} cardOrdinal={item.card.ord} isPreview />
    </div>
  );
}
