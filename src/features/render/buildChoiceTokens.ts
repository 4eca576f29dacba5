import {
  type ChoiceBlock,
  type ChoiceOption,
  findChoiceOptions,
  foldChoiceLabel,
  isChoiceAnswerField,
} from "../../core/text/choice";
import { correctChoiceLabels } from "../../core/text/correctChoiceLabels";
import {
  attributeOf,
  findElements,
  hasClass,
  innerHtml,
  isBlankHtml,
  outerHtml,
  parseHtml,
  withoutElements,
} from "../../core/text/html";
import { type CardSide, firstFilledField } from "./CardSide";
import type { ChoiceOptionSegment, ContentToken } from "./contentTokens";
import type { FieldValues } from "./renderTemplate";

/** Returns a choice question with its options as one token, or `undefined` if the side is none. */
export function buildChoiceTokens(side: CardSide): ContentToken[] | undefined {
  const { fieldValues, parse } = side;
  const block = findChoiceOptions(side.html);
  if (!block || !asksToChoose(block, fieldValues)) return undefined;
  const options = markCorrectOptions(block.options, fieldValues);
  const hasCorrectOption = options.some(({ isCorrect }) => isCorrect);
  if (
    !hasCorrectOption &&
    side.questionHtml !== undefined &&
    looksOf(block) !== looksOf(findChoiceOptions(side.questionHtml))
  )
    return undefined;
  const { rest, answer, exp } = takeAnswerSection(block.after);
  // The template shows the answer below the options itself.
  const isAnswerShown = side.questionHtml !== undefined && !isBlankHtml(rest);
  const fields = isAnswerShown ? new Map<string, string>() : fieldValues;
  const explanation = exp || firstFilledField(fields, ["解析", "Explanation", "Analysis"]);
  return [
    ...parse(block.before),
    {
      kind: "choiceGroup",
      options: options.map((option) => ({ ...option, tokens: parse(option.contentHtml) })),
      answer: answer || firstFilledField(fields, ["答案", "Answer"]),
      exp: side.questionHtml !== undefined && explanation ? parse(explanation) : [],
    },
    ...parse(rest),
  ];
}

/**
 * Two lettered lines may also be a dialogue ("A: Where is the station?") or names ("A. Lincoln"). They are
 * options if an answer field names one of them, or if they follow a text and have no colons.
 */
function asksToChoose({ before, options, hasColons }: ChoiceBlock, fieldValues: FieldValues): boolean {
  if (options.length > 2 || (!hasColons && !isBlankHtml(before))) return true;
  return [...fieldValues].some(
    ([name, value]) =>
      (isChoiceAnswerField(name) || /^(back|背面)$/i.test(name)) &&
      correctChoiceLabels(options, value).length > 0,
  );
}

/** The formatting of the options. Some answer sides mark the right one only by this, for example in green. */
const looksOf = (block: ChoiceBlock | undefined) => block?.options.map(({ look }) => look).join("\n");

/** Uses the first answer field that names any of the options. */
function markCorrectOptions(
  options: readonly ChoiceOption[],
  fieldValues: FieldValues,
): Omit<ChoiceOptionSegment, "tokens">[] {
  const labels = [...fieldValues]
    .filter(([name]) => isChoiceAnswerField(name))
    .map(([, value]) => correctChoiceLabels(options, value))
    .find((found) => found.length > 0);
  return options.map((option) => ({
    ...option,
    isSelected: false,
    isCorrect: labels?.includes(foldChoiceLabel(option.label)) ?? false,
  }));
}

const answerClasses = ["choice-answer-section", "choice-correct-badge", "choice-explanation"];

/** Removes the answer and its explanation from the text. Choice templates mark both by class. */
function takeAnswerSection(html: string): { rest: string; answer?: string; exp?: string } {
  if (!answerClasses.some((name) => html.includes(name))) return { rest: html };
  const nodes = parseHtml(html);
  const contentOf = (className: string) => {
    const [element] = findElements(nodes, (candidate) => hasClass(candidate, className));
    return element && innerHtml(element).trim();
  };
  const badge = contentOf("choice-correct-badge")?.replace(/^正确答案\s*[:：]?\s*/, "");
  const answer = contentOf("choice-answer-key") || badge;
  const exp = contentOf("choice-explanation");
  const rest = withoutElements(
    nodes,
    (element) =>
      answerClasses.some((name) => hasClass(element, name)) ||
      (element.tagName === "hr" && (nodes.includes(element) || attributeOf(element, "id") === "answer")),
  );
  return { rest: outerHtml(rest), answer, exp };
}
