import { useMemo, useState } from "react";
import EyeOffIcon from "~icons/material-symbols/visibility-off-outline-rounded";
import { ankiCard } from "../../../core/db/AnkiCard";
import { ankiNote } from "../../../core/db/AnkiNote";
import type { CardId, NoteId } from "../../../core/db/ids";
import { collectClozeOrdinals } from "../../../core/db/notetypes/collectClozeOrdinals";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { DailyCardItem } from "../../cards/DailyCardItem";
import { lookOfCard } from "../../cards/readCardParts";
import { StudyFlipCard } from "../../cards/StudyFlipCard";
import { looksProvider } from "../../cards/templateLooks";
import type { CreateCardState } from "../CreateCardState";
import { fieldsToStore } from "../saveCard";
import { texts } from "../texts";

/** Previews the note's cards as in a study session. */
export function CardPreviewTab({ state }: { state: CreateCardState }) {
  const say = useText();
  const { selectedNotetype: notetype, selectedDeck: deck, tags } = state;
  const fields = useMemo(() => fieldsToStore(state), [state]);
  const ords = notetype ? collectClozeOrdinals(fields, notetype) : [];
  const [chosen, setOrd] = useState(0);
  const [isFlipped, setFlipped] = useState(false);
  const ord = ords.includes(chosen) ? chosen : ords[0];
  const { data: looks } = useAtomValue(looksProvider);
  const item = useMemo(() => {
    if (!notetype || !deck || ord === undefined) return undefined;
    const nid = 0 as NoteId;
    return new DailyCardItem({
      card: ankiCard({ id: 0 as CardId, nid, did: deck.id, ord }),
      note: ankiNote({ id: nid, guid: "", mid: notetype.id, flds: fields, tags: tags.join(" ") }),
      notetype,
      override: looks && lookOfCard(looks, notetype, ord),
    });
  }, [notetype, deck, ord, fields, tags, looks]);
  if (!item) return <EmptyState icon={<EyeOffIcon />} title={say(texts.previewNeeds)} />;
  return (
    <div className="flex flex-col gap-3">
      {ords.length > 1 && (
        <ChipRow label={say(texts.preview)}>
          {ords.map((each, index) => (
            <ChoiceChip
              key={each}
              selected={each === ord}
              onTap={() => {
                setOrd(each);
                setFlipped(false);
              }}
            >
              {index + 1}
            </ChoiceChip>
          ))}
        </ChipRow>
      )}
      <div className="mx-auto aspect-[5/7] w-full max-w-[46dvh]">
        <StudyFlipCard key={ord} item={item} isFlipped={isFlipped} onTap={() => setFlipped(!isFlipped)} />
      </div>
      <p className="text-center text-muted text-sm">{say(texts.tapToFlip)}</p>
    </div>
  );
}
