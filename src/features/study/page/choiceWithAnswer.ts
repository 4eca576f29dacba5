import type { DailyCardItem } from "../../cards/DailyCardItem";
import type { ChoiceGroupContentToken, ContentToken } from "../../render/contentTokens";

/** Returns the options of a multiple-choice card with known answers: the learner's choice then rates it. */
export function choiceWithAnswer({
  rendered,
}: Pick<DailyCardItem, "rendered">): ChoiceGroupContentToken | undefined {
  const group = findChoiceGroup(rendered.questionTokens);
  return group?.options.some((option) => option.isCorrect) ? group : undefined;
}

function findChoiceGroup(tokens: readonly ContentToken[]): ChoiceGroupContentToken | undefined {
  for (const token of tokens) {
    if (token.kind === "choiceGroup") return token;
    const inside = token.kind === "qa" && findChoiceGroup(token.questionTokens);
    if (inside) return inside;
  }
  return undefined;
}
