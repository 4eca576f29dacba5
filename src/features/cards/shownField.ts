import type { AnkiNoteField } from "../../core/db/notetypes/AnkiNotetype";
import { escapeHtml, isBlankHtml } from "../../core/text/html";
import { numberedCode, plainLines } from "../render/plainLines";

/** Returns a field's text for the card, formatted as code or as formulas if the field's settings say so. */
export function shownField({ formatConfig }: Pick<AnkiNoteField, "formatConfig">, text: string): string {
  const { contentType, codeShowLineNumbers, latexDisplayMode } = formatConfig;
  if (contentType === "latex" && latexDisplayMode)
    return text.replace(/\[inline\](.*?)\[\/inline\]/gis, (_, latex) => `[$$]${latex}[/$$]`);
  if (contentType !== "code" || isBlankHtml(text) || /<(?:pre|code|img)\b/i.test(text)) return text;
  const look = codeShowLineNumbers ? ` class="${numberedCode}"` : "";
  return `<pre><code${look}>${escapeHtml(plainLines(text))}</code></pre>`;
}
