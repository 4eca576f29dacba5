import { AnkiTokenStreamParser } from "./AnkiTokenStreamParser";
import { answerTypeInBoxes } from "./answerTypeInBoxes";
import { buildChoiceTokens } from "./buildChoiceTokens";
import type { CardSide } from "./CardSide";
import type { ContentToken, FlowToken } from "./contentTokens";
import { hasClozeMarkup, promoteClozeTokens } from "./promoteClozeTokens";
import { type FieldValues, renderTemplate } from "./renderTemplate";
import { splitQuestionAnswerSections } from "./splitQuestionAnswerSections";

export interface CardToRender {
  /** `qfmt` of the card's template. */
  readonly questionFormat: string;
  /** `afmt` of the card's template. */
  readonly answerFormat: string;
  /** `ord` of the card: 0 is the first template, or the first cloze number. */
  readonly cardOrdinal: number;
  readonly fieldValues: FieldValues;
  /** Values that templates can use besides fields, such as the name of the deck. */
  readonly variables?: FieldValues;
  /** The typed answer or, for several blanks, a JSON object from blank index to text. */
  readonly typedAnswer?: string;
}

export interface RenderedCardSides {
  readonly questionHtml: string;
  readonly answerHtml: string;
  readonly questionTokens: readonly ContentToken[];
  readonly answerTokens: readonly ContentToken[];
}

/** Renders both sides of a card. Never throws: invalid template tags stay as text. */
export function renderCardSides(card: CardToRender): RenderedCardSides {
  const { fieldValues } = card;
  const questionHtml = renderTemplate(card.questionFormat, card);
  const answer = renderTemplate(card.answerFormat, { ...card, questionHtml });
  const answerHtml = answerTypeInBoxes(answer, card);

  const questionSounds = new Set<string>();
  const parseQuestion = (html: string) => {
    const tokens = AnkiTokenStreamParser.parse(html);
    for (const token of tokens) questionSounds.add(soundKey(token));
    return tokens;
  };
  const questionTokens = assembleSide({ html: questionHtml, fieldValues, parse: parseQuestion });

  const parseAnswer = (html: string) =>
    AnkiTokenStreamParser.parse(html, { questionSide: false }).map((token): FlowToken => {
      if (!questionSounds.has(soundKey(token))) return token;
      if (token.kind === "audio") return { ...token, isFromFrontSide: true };
      return token.kind === "tts" ? { ...token, questionSide: true } : token;
    });
  // Lettered lines that only the answer has are its headings, not options.
  const isChoice = questionTokens.some((token) => token.kind === "choiceGroup");
  const answerTokens = assembleSide(
    { html: answerHtml, fieldValues, questionHtml, parse: parseAnswer },
    isChoice,
  );
  return { questionHtml, answerHtml, questionTokens, answerTokens };
}

function soundKey(token: FlowToken): string {
  if (token.kind === "audio") return token.fileName;
  return token.kind === "tts" ? `${token.lang}_${token.text}` : "";
}

function assembleSide(side: CardSide, mayBeChoice = true): ContentToken[] {
  const { html, parse } = side;
  if (!html.trim()) return [];
  if (html.includes("data-io-data=")) return parse(html);
  const choice = mayBeChoice ? buildChoiceTokens(side) : undefined;
  if (choice) return choice;
  return hasClozeMarkup(html) ? promoteClozeTokens(side) : [splitQuestionAnswerSections(side)];
}
