import { removeSoundTags } from "../../../core/text/removeSoundTags";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import type { DailyCardItem } from "../DailyCardItem";

/** What a screen reader says when a side comes into view. A question that the back repeats was heard before. */
export function spokenSide({ rendered }: DailyCardItem, isBack: boolean): string {
  const { questionHtml, answerHtml } = rendered;
  const repeated = answerHtml.startsWith(questionHtml) ? questionHtml.length : 0;
  return stripHtmlToSummary(removeSoundTags(isBack ? answerHtml.slice(repeated) : questionHtml));
}
