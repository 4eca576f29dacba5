import { memo, useMemo } from "react";
import { foldChoiceLabel } from "../../../../core/text/choice";
import { saysMoreThanLabels } from "../../../../core/text/correctChoiceLabels";
import type { Text } from "../../../../core/text/Text";
import { CardSemanticAnalyzer } from "../../CardSemanticAnalyzer";
import type { BlockToken, ChoiceGroupContentToken, ContentToken, QaContentToken } from "../../contentTokens";
import { joinFlow } from "../../joinFlow";
import { useCardSide } from "../media/CardSideContext";
import { ChoiceOptionGroup } from "./ChoiceOptionGroup";
import { ChoiceVerdictBar } from "./ChoiceVerdictBar";
import { FlowText, NativeHtmlText, TokenText } from "./FlowText";
import { AnswerSectionBox, ExplanationSectionBox, QaSectionHeader } from "./sectionBoxes";
import { TypeAnswerComparisonPanel } from "./TypeAnswerComparisonPanel";
import { texts } from "./texts";

/** Draws card content in reading order. */
export const CardTokens = memo(function CardTokens({ tokens }: { tokens: readonly ContentToken[] }) {
  const pieces = useMemo(() => joinFlow(tokens), [tokens]);
  return pieces.map((piece, index) =>
    piece.kind === "flow" ? (
      <FlowText key={index} flow={piece} isSized />
    ) : (
      <BlockView key={index} token={piece} />
    ),
  );
});

function BlockView({ token }: { token: BlockToken }) {
  const { isAnswerSide } = useCardSide();
  switch (token.kind) {
    case "qa":
      return <QaSections token={token} />;
    case "clozeGroup":
      return <CardTokens tokens={token.tokens} />;
    case "choiceGroup":
      return <ChoiceQuestion token={token} />;
    case "clozeExtra":
      return (
        isAnswerSide && (
          <AnswerSectionBox caption={texts.extra}>
            <TokenText tokens={token.tokens} />
          </AnswerSectionBox>
        )
      );
    case "typeAnswerResult":
      return (
        isAnswerSide &&
        token.comparisons.map((comparison, index) => (
          <TypeAnswerComparisonPanel key={index} html={comparison} />
        ))
      );
  }
}

function captionOf(tokens: readonly ContentToken[], usual: Text): Text {
  const { type, label } = CardSemanticAnalyzer.analyze(tokens);
  return type === "vocabulary" ? label : usual;
}

function QaSections({ token }: { token: QaContentToken }) {
  const { isAnswerSide } = useCardSide();
  return (
    <>
      {token.questionTokens.length > 0 && (
        <QaSectionHeader letter="Q" caption={captionOf(token.questionTokens, texts.question)}>
          <CardTokens tokens={token.questionTokens} />
        </QaSectionHeader>
      )}
      {isAnswerSide && token.answerTokens.length > 0 && (
        <QaSectionHeader letter="A" caption={captionOf(token.answerTokens, texts.answer)}>
          <CardTokens tokens={token.answerTokens} />
        </QaSectionHeader>
      )}
    </>
  );
}

function ChoiceQuestion({ token: { options, answer, exp } }: { token: ChoiceGroupContentToken }) {
  const { isAnswerSide, isPreview } = useCardSide();
  const right = options.filter((option) => option.isCorrect).map((option) => foldChoiceLabel(option.label));
  if (!isAnswerSide) return <ChoiceOptionGroup options={options} />;
  return (
    <div data-card-answer={right.length > 0 || undefined}>
      {isPreview || right.length === 0 ? (
        <ChoiceOptionGroup options={options} />
      ) : (
        <ChoiceVerdictBar options={options} />
      )}
      {/* The verdict above already names the letters. */}
      {answer && saysMoreThanLabels(answer, right) && (
        <AnswerSectionBox caption={texts.correctAnswerCaption}>
          <NativeHtmlText html={answer} />
        </AnswerSectionBox>
      )}
      {exp.length > 0 && (
        <ExplanationSectionBox caption={texts.explanation}>
          <TokenText tokens={exp} />
        </ExplanationSectionBox>
      )}
    </div>
  );
}
