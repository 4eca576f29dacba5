import type { Text } from "../../core/text/Text";
import type { ContentToken } from "./contentTokens";
import { texts } from "./texts";

/** The kind of question that a card side asks. */
type CardSemanticType = "choice" | "cloze" | "occlusion" | "qa" | "typeAnswer" | "vocabulary";

interface CardSemanticResult {
  readonly type: CardSemanticType;
  /** A short caption for the card. */
  readonly label: Text;
}

/** Typical headings of cards about a single word. */
const vocabularyHeading = /释义|使用场景|近义词|反义词|例句|使用技巧/;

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
  if (tokens.some((token) => token.kind === "text" && vocabularyHeading.test(token.text)))
    return { type: "vocabulary", label: texts.vocabulary };
  return { type: "qa", label: texts.questionAndAnswer };
}

export const CardSemanticAnalyzer = { analyze };
