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
  /** What study shows in its place. */
  look?: TemplateLook;
  /** A note that stands before the newest ones. */
  first?: AnkiNote;
  /** Of a card: its height. */
  className: string;
  isFlipped: boolean;
  onFlip: (isFlipped: boolean) => void;
  /** Says below how to see the other notes. */
  hasHint?: boolean;
}

/** The cards that a template makes of the learner's newest notes, one beside the other; a tap turns them. */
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
  const [chosen, setPage] = useState(0);
  const { qfmt, afmt, ord } = template;
  const items = useMemo(() => {
    const others = (stored ?? []).filter(({ note }) => note.id !== first?.id);
    const known = first ? [{ note: first }, ...others] : others;
    const notes = known.length > 0 ? known : [sampleNote(notetype, language)];
    return notes.map((note) => previewItem(notetype, { qfmt, afmt, ord }, note, look));
  }, [stored, first, notetype, language, qfmt, afmt, ord, look]);
  const count = items.length;
  const page = Math.min(chosen, count - 1);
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
              // The boxes for blanks would take the room of the text.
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
