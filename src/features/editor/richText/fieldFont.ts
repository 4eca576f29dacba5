import { type AnkiNoteField, noteField } from "../../../core/db/notetypes/AnkiNotetype";

const defaults = noteField({ name: "", ord: 0 });

/** Returns the CSS for the font that the learner has set for a field. The default one is the cards' font. */
export function fieldFont({ font, size, formatConfig }: AnkiNoteField): string {
  const family = formatConfig.contentType === "code" ? "monospace" : JSON.stringify(font);
  const isOwn = font !== defaults.font || formatConfig.contentType === "code";
  return [
    isOwn && `font-family: ${family}, sans-serif`,
    // Some packages have font sizes that are too small to read.
    size !== defaults.size && `font-size: ${Math.max(size / defaults.size, 0.8)}em`,
  ]
    .filter(Boolean)
    .join("; ");
}
