import { useMemo, useState } from "react";
import SwipeIcon from "~icons/material-symbols/swipe-outline-rounded";
import type { AnkiNote } from "../../core/db/AnkiNote";
import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { useAtomValue } from "../../core/state/atom";
import { useLanguage, useText } from "../../core/ui/useText";
import { SwipePager } from "../../core/ui/widgets/SwipePager";
import { StudyFlipCard } from "../cards/StudyFlipCard";
import type { TemplateLook } from "../cards/templateLooks";
import { notetypePreviewNotesProvider, previewItem, sampleNote } from "./previewData";
import { texts } from "./texts";

interface TemplateSwipePreviewProps {
  notetype: AnkiNotetype;
  template: Pick<AnkiTemplate, "qfmt" | "afmt" | "ord">;
  /** The AI look that replaces the template in study sessions. */
  look?: TemplateLook;
  /** A note to show before the newest ones. */
  first?: AnkiNote;
  /** Must set the height of a card. */
  className: string;
  isFlipped: boolean;
  onFlip: (isFlipped: boolean) => void;
  /** Explains below that swiping shows other notes. */
  hasHint?: boolean;
}

/** Shows the template's cards for the learner's newest notes, side by side. A tap flips them. */
export function TemplateSwipePreview({
  notetype,
  template,
  look,
  first,
  className,
  isFlipped,
  onFlip,
  hasHint,
}: TemplateSwipePreviewProps) {
  const say = useText();
  const language = useLanguage();
  const { data: stored } = useAtomValue(notetypePreviewNotesProvider(notetype.id));
  const [chosenPage, setPage] = useState(0);
  const { qfmt, afmt, ord } = template;
  const items = useMemo(() => {
    const others = (stored ?? []).filter(({ note }) => note.id !== first?.id);
    const allNotes = first ? [{ note: first }, ...others] : others;
    const notes = allNotes.length > 0 ? allNotes : [sampleNote(notetype, language)];
    return notes.map((note) => previewItem(notetype, { qfmt, afmt, ord }, note, look));
  }, [stored, first, notetype, language, qfmt, afmt, ord, look]);
  const count = items.length;
  const page = Math.min(chosenPage, count - 1);
  return (
    <div>
      <SwipePager count={count} index={page} onChange={setPage} className={className}>
        {(index) => (
          <div className="h-full px-1 pb-2">
            <StudyFlipCard
              key={items[index]!.note.id}
              item={items[index]!}
              isFlipped={isFlipped}
              onTap={() => onFlip(!isFlipped)}
              isBare
              // Shows blanks as plain gaps, because input fields would leave no room for the text.
              hasAnswerBar={notetype.type === 1}
            />
          </div>
        )}
      </SwipePager>
      {hasHint && count > 1 && (
        <p className="mt-3 flex items-center justify-center gap-1 text-muted text-xs">
          <SwipeIcon className="text-sm" />
          {say(texts.swipeForNotes)}
        </p>
      )}
    </div>
  );
}
