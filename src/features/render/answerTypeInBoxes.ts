import { decodeEntities } from "../../core/text/html";
import { compareTypedAnswer } from "./compareTypedAnswer";
import { typedTextAt } from "./joinTypedTexts";
import { clozeComparison } from "./renderClozeField";
import type { FieldValues } from "./renderTemplate";

interface TypedCard {
  fieldValues: FieldValues;
  typedAnswer?: string;
}

/**
 * An answer side that repeats the question also repeats its input fields. Replaces them with the comparison,
 * or removes them if the template has a comparison of its own.
 */
export function answerTypeInBoxes(answerHtml: string, { fieldValues, typedAnswer }: TypedCard): string {
  if (!answerHtml.includes(' id="typeans"')) return answerHtml;
  const hasComparison = answerHtml.includes("<code id=typeans>");
  let boxCount = 0;
  return answerHtml.replace(/<input type="text"[^<>]*>/g, (box) => {
    if (!box.includes(' id="typeans"')) return box;
    if (hasComparison) return "";
    const typed = typedTextAt(boxCount++, typedAnswer);
    const read = (name: string) => decodeEntities(new RegExp(`${name}="([^"]*)"`).exec(box)?.[1] ?? "");
    if (!box.includes("data-blank-index")) {
      return compareTypedAnswer(fieldValues.get(read("data-field")) ?? "", typed);
    }
    return clozeComparison({
      answer: read("data-cloze"),
      ordinals: `data-ordinal="${read("data-ordinal")}"`,
      index: Number(read("data-blank-index")),
      typed,
    });
  });
}
