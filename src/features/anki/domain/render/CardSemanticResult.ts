import type { Text } from "../../../../core/text/Text";
import type { ChoiceOptionSegment } from "./contentTokens";

/** What kind of question a card side asks. */
export type CardSemanticType =
  "choice" | "cloze" | "general" | "multiChoice" | "occlusion" | "qa" | "typeAnswer" | "vocabulary";

export interface CardSemanticResult {
  readonly type: CardSemanticType;
  /** A short caption to show with the card. */
  readonly label: Text;
  readonly options: readonly ChoiceOptionSegment[];
  readonly questionHtml?: string;
  readonly answerHtml?: string;
}
