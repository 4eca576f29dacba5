import { type AnkiNoteField, noteField } from "../../../core/db/notetypes/AnkiNotetype";

const usual = noteField({ name: "", ord: 0 });

/** The font that a field is written in, as the learner wants it. The usual one is that of the cards. */
export function fieldFont({ font, size, formatConfig }: AnkiNoteField): string {
  const family = formatConfig.contentType === "code" ? "monospace" : JSON.stringify(font);
  const isOwn = font !== usual.font || formatConfig.contentType === "code";
  return [
    isOwn && `font-family: ${family}, sans-serif`,
    size !== usual.size && `font-size: ${size / usual.size}em`,
  ]
    .filter(Boolean)
    .join("; ");
}
