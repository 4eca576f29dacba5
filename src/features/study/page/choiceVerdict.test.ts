import { expect, it } from "vitest";
import { renderCardSides } from "../../anki/domain/render/renderCardSides";
import { choiceWithAnswer } from "./choiceVerdict";

it.each([
  ["B", true],
  ["two", true],
  ["", false],
  ["see page 5", false],
])("lets a pick rate the card only when the note tells which option is right: %j", (answer, isJudged) => {
  const rendered = renderCardSides({
    questionFormat: "{{Question}}",
    answerFormat: "{{FrontSide}}<hr>{{Answer}}",
    cardOrdinal: 0,
    fieldValues: new Map([
      ["Question", "Which?<br>A. one<br>B. two"],
      ["Answer", answer],
    ]),
  });
  expect(choiceWithAnswer({ rendered }) !== undefined).toBe(isJudged);
});
