import { decodeEntities, replaceTags } from "../../../../core/text/html";
import { removeSoundTags } from "../../../../core/text/removeSoundTags";
import type { ContentFlow } from "../../joinFlow";

/** The fewer the words, the larger they are set; largest are a lone character and a lone sound. */
export type TextLength = "sign" | "word" | "phrase" | "sentence" | "text";

/** Hints, readings, and comparisons with what was typed, have a size of their own; styles and scripts are not read. */
const aside =
  /<a class="hint"[^>]*>[^<]*<\/a>\s*<div class="hint".*?<\/div>|<code id=typeans>.*?<\/code>|<(rt|rp|style|script)\b.*?<\/\1>/gs;
/** A blank counts as what it hides, so that the text keeps its size when the card turns. */
const blank = /<(?:span|input)[^<>]* data-cloze="([^"]*)"[^<>]*>(?:[^<]*<\/span>)?/g;

/** Chinese characters are as wide as two letters. */
export const letterWidth = (text: string) => text.replace(/[\u2e80-\uffef]/g, "xx").length;

/** Lists, tables, and lines that begin further in than others, as in code and poems: in the middle, they would lose that. */
const ownForm =
  /<(?:li|td|dd|blockquote)\b|<(?:br|div|p)\b[^<>]*>\s*(?:(?:&(?:nbsp|ensp|emsp);|[\u00a0\u2002\u2003\u3000])\s*){2}/i;

export function textLength({ html, slots }: ContentFlow): TextLength {
  // The patterns below would take seconds for a text that was made to hold up the phone.
  if (
    html.length > 20_000 ||
    ownForm.test(html) ||
    slots.some((slot) => slot.kind === "occlusion" || (slot.kind === "code" && !slot.inline))
  )
    return "text";
  const slotTexts = slots.map((slot) =>
    slot.kind === "code" ? slot.code : slot.kind === "math" ? slot.latex : "",
  );
  const written = html.replace(aside, "").replace(blank, (_, hidden: string) => decodeEntities(hidden));
  const text = decodeEntities(replaceTags(removeSoundTags(written), "")).trim() + slotTexts.join("");
  if (/^\p{Script=Han}{0,2}$/u.test(text)) return "sign";
  const shown = text.replace(/\\[()[\]]|\$|\[\/?(?:latex|inline|\$\$?)\]/gi, "").replace(/\\[a-z]+/gi, "xx");
  const width = letterWidth(shown);
  return width <= 14 ? "word" : width <= 32 ? "phrase" : width <= 90 ? "sentence" : "text";
}
