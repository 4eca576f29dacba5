import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { useText } from "../../../core/ui/useText";
import { fieldLabel } from "../../notetypes/fieldDisplayLabel";

/** Shows a prompt with its placeholders as chips. */
export function PlaceholderChipText({ text, notetype }: { text: string; notetype: AnkiNotetype }) {
  const say = useText();
  // Every second piece is the name of a placeholder.
  return text.split(/\{\{([^{}]+)\}\}/).map((piece, index) =>
    index % 2 === 0 ? (
      piece
    ) : (
      <span
        key={`${index}`}
        className="mx-0.5 rounded-md bg-brand-soft px-1.5 font-semibold text-brand text-xs"
      >
        {say(fieldLabel(notetype, piece))}
      </span>
    ),
  );
}
