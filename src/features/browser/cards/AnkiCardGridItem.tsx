import { useRef } from "react";
import { useText } from "../../../core/ui/useText";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { presetOfNotetype } from "../../notetypes/cardTypePresetFor";
import { SelectableRow, type SelectableRowProps, SelectionMark } from "../list/SelectableRow";
import { buildCardContentSummary } from "./buildCardContentSummary";
import { CardPreview } from "./CardPreview";
import { ChipLine } from "./ChipLine";
import { FirstTags } from "./NoteTags";
import { spokenText, summaryTitle } from "./summaryTitle";
import { tapBlank } from "./tapBlank";

interface AnkiCardGridItemProps extends SelectableRowProps {
  item: DailyCardItem;
}

/** A card in a grid: a small preview of its front. A tap on a blank reveals the answer. */
export function AnkiCardGridItem({ item, ...row }: AnkiCardGridItemProps) {
  const say = useText();
  const preview = useRef<HTMLDivElement>(null);
  const { icon, accent } = presetOfNotetype(item.notetype);
  const label = spokenText(say(summaryTitle(buildCardContentSummary(item))));
  return (
    <SelectableRow
      {...row}
      label={label}
      onTap={(event) => {
        if (row.isSelecting || !tapBlank(preview.current!, event)) row.onTap(event);
      }}
      className="flex h-full max-h-36 min-h-22 flex-col overflow-hidden p-1"
    >
      <CardPreview ref={preview} item={item} className="flex min-h-0 flex-1 flex-col justify-center-safe" />
      <span className="flex items-end justify-between gap-1 px-1.5 pb-1.5">
        <ChipLine>
          <FirstTags tags={item.note.tags} max={20} />
        </ChipLine>
        <span className="ml-auto flex text-lg" style={{ color: accent }}>
          {row.isSelecting ? <SelectionMark isSelected={row.isSelected} /> : icon}
        </span>
      </span>
    </SelectableRow>
  );
}
