import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { cardTypePresetFor } from "../cardTypePresetFor";
import { fieldDisplayLabel } from "../fieldDisplayLabel";
import { NotetypeIcon } from "../NotetypeIcon";
import { notetypeDisplayName } from "../notetypeDisplayName";
import { OriginChip } from "../OriginChip";
import { texts as notetypeTexts } from "../texts";
import { texts } from "./texts";

interface NotetypeListTileProps {
  notetype: AnkiNotetype;
  noteCount: number;
  onTap: () => void;
}

/** One note type in a list: what it is for, and how much hangs on it. */
export function NotetypeListTile({ notetype, noteCount, onTap }: NotetypeListTileProps) {
  const say = useText();
  const { preventDeletion: isBuiltIn, originalStockKind: kind, flds, tmpls } = notetype;
  const preset = kind > 0 ? cardTypePresetFor(kind) : undefined;
  const origin = preset ? notetypeTexts.derivedFrom(preset.title) : texts.customNotetype;
  return (
    <Card onClick={onTap}>
      <span className="flex items-center gap-3">
        <NotetypeIcon notetype={notetype} />
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-start gap-x-2 gap-y-1">
            <span className="line-clamp-2 min-w-0 flex-[1_1_6rem] font-bold text-base">
              {say(notetypeDisplayName(notetype))}
            </span>
            <OriginChip of={notetype} />
          </span>
          <span className="mt-0.5 block text-muted text-sm">
            {say(isBuiltIn && preset ? preset.useCases : origin)}
          </span>
        </span>
      </span>
      <span className="mt-3 flex flex-wrap gap-1.5">
        {flds.slice(0, 6).map((field) => (
          <Chip key={field.ord}>{say(fieldDisplayLabel(notetype, field))}</Chip>
        ))}
        {flds.length > 6 && <Chip>+{flds.length - 6}</Chip>}
      </span>
      <span className="mt-2.5 block text-muted text-sm">
        {say(texts.counts({ fields: flds.length, templates: tmpls.length, notes: noteCount }))}
      </span>
    </Card>
  );
}
