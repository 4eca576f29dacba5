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

/** Lists, tables and indented lines, as in code and poems. Centred, they would lose their shape. */
const shapedText =
  /<(?:li|td|dd|blockquote)\b|<(?:br|div|p)\b[^<>]*>\s*(?:(?:&(?:nbsp|ensp|emsp);|[\u00a0\u2002\u2003\u3000])\s*){2}/i;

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
  const text = decodeEntities(replaceTags(removeSoundTags(written), "")).trim() + slotTexts.join("");
  if (/^\p{Script=Han}{0,2}$/u.test(text)) return "sign";
  const shown = text.replace(/\\[()[\]]|\$|\[\/?(?:latex|inline|\$\$?)\]/gi, "").replace(/\\[a-z]+/gi, "xx");
  const width = letterWidth(shown);
  return width <= 14 ? "word" : width <= 32 ? "phrase" : width <= 90 ? "sentence" : "text";
}
