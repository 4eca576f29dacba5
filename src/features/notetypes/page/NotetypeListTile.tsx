import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { cardTypePresetFor } from "../cardTypePresetFor";
import { fieldDisplayLabel } from "../fieldDisplayLabel";
import { NotetypeTileHead } from "../NotetypeTileHead";
import { notetypeDisplayName } from "../notetypeDisplayName";
import { texts as notetypeTexts } from "../texts";
import { texts } from "./texts";

interface NotetypeListTileProps {
  notetype: AnkiNotetype;
  noteCount: number;
  onTap: () => void;
}

/** A note type in a list, with its use, its fields and the number of notes. */
export function NotetypeListTile({ notetype, noteCount, onTap }: NotetypeListTileProps) {
  const say = useText();
  const { preventDeletion: isBuiltIn, originalStockKind: kind, flds, tmpls } = notetype;
  const preset = kind > 0 ? cardTypePresetFor(kind) : undefined;
  const origin = preset ? notetypeTexts.derivedFrom(preset.title) : texts.customNotetype;
  return (
    <Card onClick={onTap}>
      <NotetypeTileHead notetype={notetype} name={notetypeDisplayName(notetype)} of={notetype}>
        {say(isBuiltIn && preset ? preset.subtitle : origin)}
        {preset && <span className="mt-0.5 block text-xs">{say(preset.useCases)}</span>}
      </NotetypeTileHead>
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
