import { StockKind } from "../../../../core/db/notetypes/AnkiNotetype";
import { findChoiceOptions } from "../../../../core/text/choice";
import { removeSoundTags } from "../../../../core/text/removeSoundTags";
import type { Text } from "../../../../core/text/Text";
import { AnkiTokenStreamParser } from "./AnkiTokenStreamParser";
import { markCorrectOptions } from "./buildChoiceTokens";
import { answerSideSections, firstFilledField, splitAtAnswerRule } from "./CardSide";
import type { ChoiceOptionSegment } from "./contentTokens";
import type { FieldValues } from "./renderTemplate";
import { texts } from "./texts";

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

export interface SideToAnalyze {
  readonly html: string;
  readonly isAnswerSide: boolean;
  /** On an answer side: what the question side showed. */
  readonly questionHtml?: string;
  readonly fields?: FieldValues;
  readonly notetypeName?: string;
  /** 1 for a cloze note type. */
  readonly notetypeType?: number;
  readonly stockKind?: number;
}

/** What a card side asks for, and its parts. */
function analyze(side: SideToAnalyze): CardSemanticResult {
  const { html, isAnswerSide, fields = new Map() } = side;
  // Below the line, lettered lines are an answer's headings.
  const sections = isAnswerSide ? splitAtAnswerRule(html) : undefined;
  const options = extractChoiceOptions(sections?.question ?? html, fields);
  if (options.length) {
    const isSingle = options.filter((option) => option.isCorrect).length < 2;
    const explanation = ["解析", "Explanation", "Analysis", "答案", "Answer", "Back", "背面"];
    const answer = sections?.answer.trim() || (isAnswerSide && firstFilledField(fields, explanation)) || "";
    return {
      type: "choice",
      label: isSingle ? texts.singleChoice : texts.multipleChoice,
      options,
      questionHtml: stripChoiceOptions(sections?.question ?? html),
      answerHtml: stripChoiceOptions(answer) || undefined,
    };
  }
  return analyzeByKind(side) ?? analyzeByMarkup(side);
}

function analyzeByKind(side: SideToAnalyze): CardSemanticResult | undefined {
  switch (side.stockKind) {
    case StockKind.basic:
    case StockKind.optionalReversed:
    case StockKind.reversed:
      return questionAndAnswer(side);
    case StockKind.typeAnswer:
    case StockKind.typeToCompare:
      return { type: "typeAnswer", label: texts.typeAnswer, options: [] };
    case StockKind.cloze:
      return { type: "cloze", label: texts.cloze, options: [] };
    case StockKind.imageOcclusion:
      return { type: "occlusion", label: texts.imageMask, options: [] };
    case StockKind.choice:
      return {
        type: "choice",
        label: texts.choice,
        options: [],
        questionHtml: side.fields?.get("Question") ?? side.html,
        answerHtml: side.fields?.get("Explanation"),
      };
  }
}

const vocabularyHeading = /释义|使用场景|近义词|反义词|例句|使用技巧/;

function analyzeByMarkup(side: SideToAnalyze): CardSemanticResult {
  const { html, isAnswerSide, notetypeName = "" } = side;
  const part = isAnswerSide ? { answerHtml: html } : { questionHtml: html };
  if (side.notetypeType !== 1 && !/class=["']cloze["']/.test(html)) {
    if (vocabularyHeading.test(html)) return { type: "vocabulary", label: texts.vocabulary, options: [] };
    if (/choice|选择/i.test(notetypeName)) {
      return { type: "choice", label: texts.singleChoice, options: [], ...part };
    }
    if (!/cloze|填空|挖空/i.test(notetypeName)) {
      const isTyped = /id=["']?typeans|\[\[type:/.test(html) || /type|打字|拼写/i.test(notetypeName);
      return isTyped
        ? { type: "typeAnswer", label: texts.typeAnswer, options: [], ...part }
        : questionAndAnswer(side);
    }
  }
  return { type: "cloze", label: texts.cloze, options: [] };
}

function questionAndAnswer({ html, isAnswerSide, questionHtml, fields }: SideToAnalyze): CardSemanticResult {
  const { question, answer } = isAnswerSide
    ? answerSideSections({ html, questionHtml, fieldValues: fields ?? new Map() })
    : { question: html, answer: "" };
  return {
    type: "qa",
    label: texts.questionAndAnswer,
    options: [],
    questionHtml: removeSoundTags(question).trim() || undefined,
    answerHtml: removeSoundTags(answer).trim() || undefined,
  };
}

function extractChoiceOptions(html: string, fields: FieldValues = new Map()): ChoiceOptionSegment[] {
  const options = findChoiceOptions(html)?.options ?? [];
  return markCorrectOptions(options, fields).map((option) => ({
    ...option,
    tokens: AnkiTokenStreamParser.parse(option.contentHtml),
  }));
}

/** What is left to read when the options stand elsewhere. */
function stripChoiceOptions(html: string): string {
  const { before, after } = findChoiceOptions(html) ?? { before: html, after: "" };
  return removeSoundTags(before + after).trim();
}

export const CardSemanticAnalyzer = { analyze, extractChoiceOptions, stripChoiceOptions };
