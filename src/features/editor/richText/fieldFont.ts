import { type AnkiNoteField, noteField } from "../../../core/db/notetypes/AnkiNotetype";

const usual = noteField({ name: "", ord: 0 });

/** The font that a field is written in, as the learner wants it. The usual one is that of the cards. */
export function fieldFont({ font, size, formatConfig }: AnkiNoteField): string {
  const family = formatConfig.contentType === "code" ? "monospace" : JSON.stringify(font);
  const isOwn = font !== usual.font || formatConfig.contentType === "code";
  return [
    isOwn && `font-family: ${family}, sans-serif`,
    // Some packages have sizes at which nobody could read what they type.
    size !== usual.size && `font-size: ${Math.max(size / usual.size, 0.8)}em`,
  ]
    .filter(Boolean)
    .join("; ");
}
