import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { NotetypeIcon } from "../../notetypes/NotetypeIcon";
import { ClozeLine } from "../../render/view/native/ClozeLine";
import { SelectableRow, type SelectableRowProps, SelectionMark } from "../list/SelectableRow";
import { buildCardContentSummary } from "./buildCardContentSummary";
import { CardStatusBadge } from "./CardStatusBadge";
import { cardTexts } from "./cardTexts";
import { FirstTags } from "./NoteTags";
import { spokenText, summaryTitle } from "./summaryTitle";

interface CardListTileProps extends SelectableRowProps {
  item: DailyCardItem;
}

/** A card in a list, as plain text. */
export function CardListTile({ item, ...row }: CardListTileProps) {
  const say = useText();
  const { card, note, notetype } = item;
  const summary = buildCardContentSummary(item);
  const front = say(summaryTitle(summary));
  const back = say(summary.back);
  return (
    <SelectableRow {...row} label={spokenText(front)} className="flex items-center gap-3 p-3">
      {row.isSelecting && <SelectionMark isSelected={row.isSelected} />}
      <NotetypeIcon notetype={notetype} />
      <span className={classes("wrap-anywhere min-w-0 flex-1", card.queue < 0 && "opacity-60")}>
        <span aria-hidden className="block font-semibold text-base">
          <ClozeLine text={front} />
        </span>
        {back && (
          <span className="mt-0.5 block text-muted text-sm">
            <ClozeLine text={back} />
          </span>
        )}
        <span className="mt-1.5 flex flex-wrap gap-1">
          <CardStatusBadge queue={card.queue} />
          {summary.kinds.map((kind) => (
            <Chip key={kind} tone="teal">
              {say(cardTexts[kind])}
            </Chip>
          ))}
          <FirstTags tags={note.tags} />
        </span>
      </span>
    </SelectableRow>
  );
}
