import { decodeEntities, replaceTags } from "../../../../core/text/html";
import { removeSoundTags } from "../../../../core/text/removeSoundTags";
import type { ContentFlow } from "../../joinFlow";

/** Determines the font size: the shorter the text, the larger. A single character or sound is the largest. */
export type TextLength = "sign" | "word" | "phrase" | "sentence" | "text";

/** Parts that do not count: hints, ruby text and comparisons have their own sizes, the rest is invisible. */
const uncounted =
  /<a class="hint"[^>]*>[^<]*<\/a>\s*<div class="hint".*?<\/div>|<code id=typeans>.*?<\/code>|<(rt|rp|style|script)\b.*?<\/\1>/gs;
/** A blank counts as its answer, so that the text keeps its size when the card turns. */
const blank = /<(?:span|input)[^<>]* data-cloze="([^"]*)"[^<>]*>(?:[^<]*<\/span>)?/g;

/** Text width in Latin letters. A Chinese character is as wide as two. */
export const letterWidth = (text: string) => text.replace(/[\u2e80-\uffef]/g, "xx").length;

/** Lists, tables and quotations. Centred, they would lose their shape. */
const shapedText = /<(?:li|td|dd|blockquote)\b/i;

const lineStart = /<(?:br|div|p)\b[^<>]*>/i;

/** The width of the spaces at the start of a line. Ordinary ones do not count: the browser collapses them. */
const indentOf = (line: string) => /^\s*/.exec(line)![0].replace(/[ \t\r\n]/g, "").length;

/** Whether a line is indented further than the first one, as in code and poems. Centred, it would not be. */
function hasIndentedLine(lines: readonly string[]): boolean {
  const [first = 0, ...others] = lines.filter((line) => line.trim()).map(indentOf);
  return others.some((indent) => indent > first + 1);
}

export function textLength({ html, slots }: ContentFlow): TextLength {
  // The patterns below would take seconds on a text that was made to freeze the phone.
  if (
    html.length > 20_000 ||
    shapedText.test(html) ||
    slots.some((slot) => slot.kind === "occlusion" || (slot.kind === "code" && !slot.inline))
  )
    return "text";
  const slotTexts = slots.map((slot) =>
    slot.kind === "code" ? slot.code : slot.kind === "math" ? slot.latex : "",
  );
  const written = html.replace(uncounted, "").replace(blank, (_, hidden: string) => decodeEntities(hidden));
  const lines = removeSoundTags(written)
    .split(lineStart)
    .map((line) => decodeEntities(replaceTags(line, "")));
  if (hasIndentedLine(lines)) return "text";
  const text = lines.join("").trim() + slotTexts.join("");
  if (/^\p{Script=Han}{0,2}$/u.test(text)) return "sign";
  const shown = text.replace(/\\[()[\]]|\$|\[\/?(?:latex|inline|\$\$?)\]/gi, "").replace(/\\[a-z]+/gi, "xx");
  const width = letterWidth(shown);
  return width <= 14 ? "word" : width <= 32 ? "phrase" : width <= 90 ? "sentence" : "text";
}
