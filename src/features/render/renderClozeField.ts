import {
  type ClozeMarker,
  clozeNumbersOf,
  replaceClozeMarkers,
  revealClozes,
  scanClozeMarkers,
} from "../../core/text/cloze";
import { escapeHtml } from "../../core/text/html";
import { compareTypedAnswer } from "./compareTypedAnswer";
import { inputIndex, typedTextAt } from "./joinTypedTexts";
import type { TemplateRenderContext } from "./renderTemplate";

/** Replaces cloze markers with HTML elements. Returns an empty text if none of them belongs to the card. */
export function renderClozeField(
  value: string,
  context: TemplateRenderContext,
  { typeIn }: { typeIn: boolean },
): string {
  if (scanClozeMarkers(value).length === 0) return value;
  const cardNumber = context.cardOrdinal + 1;
  if (!clozeNumbersOf(value).includes(cardNumber)) return "";

  const isQuestion = context.questionHtml === undefined;
  let blankCount = 0;
  /** The position of the field's first blank among all input fields of the card. */
  let firstInput = 0;

  const renderMarker = ({ numbers, content, hint = "" }: ClozeMarker): string => {
    const ordinals = `data-ordinal="${numbers}"`;
    const isActive = numbers.includes(cardNumber);
    if (content.startsWith("image-occlusion:")) {
      const className = isActive ? (isQuestion ? "cloze" : "cloze-highlight") : "cloze-inactive";
      // Labels on the picture belong to no card, and have the number 0.
      return `<div class="${className}" data-ordinal="${numbers.join() || 0}" data-io-data="${escapeHtml(content)}"></div>`;
    }
    if (!isActive) {
      return `<span class="cloze-inactive" ${ordinals}>${replaceClozeMarkers(content, renderMarker)}</span>`;
    }
    const answer = revealClozes(content);
    const index = blankCount++;
    if (typeIn) {
      const box = `<input type="text" class="cloze-typeans" id="typeans" ${ordinals} data-cloze="${escapeHtml(answer)}" data-hint="${escapeHtml(hint)}" data-blank-index="${index}" />`;
      if (isQuestion) return box;
      if (index === 0) firstInput = inputIndex(box, context.questionHtml);
      const typed = typedTextAt(firstInput + index, context.typedAnswer);
      return clozeComparison({ answer, ordinals, index, typed });
    }
    if (isQuestion) {
      const shown = hint || "[...]";
      return `<span class="cloze" data-cloze="${escapeHtml(answer)}" data-hint="${escapeHtml(shown)}" ${ordinals}>${shown}</span>`;
    }
    return `<span class="cloze" ${ordinals}>${answer}</span>`;
  };
  return replaceClozeMarkers(value, renderMarker);
}

interface TypedBlank {
  /** HTML. */
  answer: string;
  /** The `data-ordinal` attribute. */
  ordinals: string;
  /** Among the blanks of its field. */
  index: number;
  typed: string;
}

/** Returns HTML that compares the text typed into a blank with its answer. */
export function clozeComparison({ answer, ordinals, index, typed }: TypedBlank): string {
  const comparison = compareTypedAnswer(answer, typed);
  return `<span class="cloze-typeans-result" ${ordinals} data-blank-index="${index}">${comparison}</span>`;
}

/** Only the card's own blanks: their hints on the question side, their answers on the answer side. */
export function renderClozeOnly(value: string, context: TemplateRenderContext): string {
  const isQuestion = context.questionHtml === undefined;
  const blanksOf = (text: string): string[] =>
    scanClozeMarkers(text).flatMap(({ numbers, content, hint }) => {
      if (!numbers.includes(context.cardOrdinal + 1)) return blanksOf(content);
      return [isQuestion ? hint || "[...]" : revealClozes(content)];
    });
  return blanksOf(value).join(", ");
}
