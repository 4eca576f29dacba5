import { classes } from "../../../core/ui/classes";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { AnkiCardViewer } from "../../render/view/AnkiCardViewer";

/** The front of a card, in small; what is short stands in the middle. */
export function CardPreview({ item, className }: { item: DailyCardItem; className?: string }) {
  return (
    <div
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
