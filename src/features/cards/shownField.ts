import type { AnkiNoteField } from "../../core/db/notetypes/AnkiNotetype";
import { escapeHtml, isBlankHtml } from "../../core/text/html";
import { numberedCode, plainLines } from "../render/plainLines";

/** A field's text as a card shows it: code as code, and formulas where the field wants them. */
export function shownField({ formatConfig }: Pick<AnkiNoteField, "formatConfig">, text: string): string {
  const { contentType, codeShowLineNumbers, latexDisplayMode } = formatConfig;
  if (contentType === "latex" && latexDisplayMode)
    return text.replace(/\[inline\](.*?)\[\/inline\]/gis, (_, latex) => `[$$]${latex}[/$$]`);
  if (contentType !== "code" || isBlankHtml(text) || /<(?:pre|code|img)\b/i.test(text)) return text;
  const look = codeShowLineNumbers ? ` class="${numberedCode}"` : "";
  return `<pre><code${look}>${escapeHtml(plainLines(text))}</code></pre>`;
}
