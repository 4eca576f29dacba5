import { expect, it } from "vitest";
import { isRightChoice } from "../../render/isRightChoice";
import { renderCardSides } from "../../render/renderCardSides";
import { choiceWithAnswer } from "./choiceWithAnswer";

it.each([
  ["B", true],
  ["two", true],
  ["", false],
  ["see page 5", false],
])("lets a choice rate the card only if the note has a valid answer: %j", (answer, isJudged) => {
  expect(choiceWithAnswer(cardWithAnswer(answer)) !== undefined).toBe(isJudged);
});

it.each([
  [["A", "B"], true],
  [["B", "A"], true],
  [["A"], false],
  [["A", "B", "C"], false],
])("with the answer AB, judges %j as right: %s", (picked, isRight) => {
  expect(isRightChoice(choiceWithAnswer(cardWithAnswer("AB"))!.options, picked)).toBe(isRight);
});

function cardWithAnswer(answer: string) {
  const rendered = renderCardSides({
    questionFormat: "{{Question}}",
    answerFormat: "{{FrontSide}}<hr>{{Answer}}",
    cardOrdinal: 0,
    fieldValues: new Map([
      ["Question", "Which?<br>A. one<br>B. two<br>C. three"],
      ["Answer", answer],
    ]),
  });
  return { rendered };
}
