import type { Ref } from "react";
import { classes } from "../../../core/ui/classes";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { AnkiCardViewer } from "../../render/view/AnkiCardViewer";

interface CardPreviewProps {
  ref?: Ref<HTMLDivElement>;
  item: DailyCardItem;
  className?: string;
}

/** A small preview of a card's front. Short texts are centred. */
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
