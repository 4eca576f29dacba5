import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { cardTypePresetFor } from "../notetypes/cardTypePresetFor";
import { NotetypeTileHead } from "../notetypes/NotetypeTileHead";
import { cardCountOf, cardCountsByTemplate, noteCountsByNotetypeProvider } from "../notetypes/notetypeCounts";
import { notetypeDisplayName, templateDisplayName } from "../notetypes/notetypeDisplayName";
import { TemplateOutline } from "./TemplateOutline";
import { texts } from "./texts";

interface TemplateSummaryCardProps {
  notetype: AnkiNotetype;
  template: AnkiTemplate;
  onTap?: () => void;
}

/** A card template in a list, with both sides and the number of cards. */
export function TemplateSummaryCard({ notetype, template, onTap }: TemplateSummaryCardProps) {
  const say = useText();
  const { flds } = notetype;
  const { data: cardCounts } = useAtomValue(cardCountsByTemplate);
  const { data: noteCounts } = useAtomValue(noteCountsByNotetypeProvider);
  const count = {
    cards: cardCountOf(cardCounts, notetype, template.ord),
    notes: noteCounts?.get(notetype.id) ?? 0,
  };
  const kind = template.originalStockKind || notetype.originalStockKind;
  const derivedFrom = !template.preventDeletion && kind > 0 ? cardTypePresetFor(kind) : undefined;
  const side = (label: Text, format: string, fallback: string | undefined, empty: Text) => (
    <span className="overflow-hidden whitespace-nowrap [mask-image:linear-gradient(to_left,transparent,#000_1.5rem)]">
      <span className="text-muted">{say(label)}</span>
      <TemplateOutline
        template={format.trim() || (fallback === undefined ? say(empty) : `{{${fallback}}}`)}
        notetype={notetype}
      />
    </span>
  );
  return (
    <Card onClick={onTap}>
      <NotetypeTileHead notetype={notetype} name={templateDisplayName(notetype, template)} of={template}>
        <span className="block truncate">
          {say(notetypeDisplayName(notetype))} · {say(texts.fieldCount(flds.length))}
        </span>
      </NotetypeTileHead>
      <span className="mt-3 flex flex-col gap-1.5 rounded-xl bg-raised/50 px-3 py-2 text-xs">
        {side(texts.frontIs, template.qfmt, flds[0]?.name, texts.emptyFront)}
        {side(texts.backIs, template.afmt, flds[1]?.name, texts.emptyBack)}
      </span>
      <span className="mt-2.5 flex flex-wrap justify-between gap-x-3 text-muted text-sm">
        {derivedFrom && (
          <span className="flex items-center gap-1.5 font-semibold">
            <span aria-hidden className="size-1.5 rounded-full" style={{ background: derivedFrom.accent }} />
            {say(derivedFrom.title)}
          </span>
        )}
        {say(texts.usedIn(count))}
      </span>
    </Card>
  );
}
