import type { Text } from "../../../../core/text/Text";
import type { ContentToken } from "./contentTokens";
import { texts } from "./texts";

/** What kind of question a card side asks. */
export type CardSemanticType = "choice" | "cloze" | "occlusion" | "qa" | "typeAnswer";

interface CardSemanticResult {
  readonly type: CardSemanticType;
  /** A short caption to show with the card. */
  readonly label: Text;
}

function analyze(tokens: readonly ContentToken[]): CardSemanticResult {
  for (const token of tokens) {
    switch (token.kind) {
      case "choiceGroup": {
        const isSingle = token.options.filter((option) => option.isCorrect).length < 2;
        return { type: "choice", label: isSingle ? texts.singleChoice : texts.multipleChoice };
      }
      case "clozeGroup":
        return token.hasTypeAnswer
          ? { type: "typeAnswer", label: texts.typeAnswer }
          : { type: "cloze", label: texts.cloze };
      case "occlusion":
        return { type: "occlusion", label: texts.imageMask };
    }
  }
  return { type: "qa", label: texts.questionAndAnswer };
}

export const CardSemanticAnalyzer = { analyze };
