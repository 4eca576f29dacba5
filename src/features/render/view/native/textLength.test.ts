import { expect, it } from "vitest";
import type { ContentToken } from "../../contentTokens";
import { joinFlow } from "../../joinFlow";
import { renderCardSides } from "../../renderCardSides";
import { textLength } from "./textLength";

function lengthOfFirstText(tokens: readonly ContentToken[]): string | undefined {
  const [piece] = joinFlow(tokens);
  if (piece?.kind === "qa") return lengthOfFirstText(piece.questionTokens);
  if (piece?.kind === "clozeGroup") return lengthOfFirstText(piece.tokens);
  return piece?.kind === "flow" ? textLength(piece) : undefined;
}

it.each([
  ["学", "sign"],
  ["[sound:a.mp3]", "sign"],
  ["<h1>ephemeral</h1>", "word"],
  ["<ruby>図書館<rt>としょかん</rt></ruby>", "word"],
  ["to take with a grain of salt&nbsp;", "phrase"],
  ["The derivative of {{c1::\\(\\sin x\\)}} is {{c1::\\(\\cos x\\)}}", "phrase"],
  ["The capital of Australia is {{c1::Canberra::a city in the middle of nowhere}}", "sentence"],
  ["<ul><li>apples</li></ul>", "text"],
  ["if x:<br>&nbsp; &nbsp; print(x)", "text"],
  ["ephemeral<div>&nbsp; &nbsp;</div>", "word"],
  ["<p>　　什么是光合作用？</p>", "phrase"],
  ["A long text. ".repeat(10), "text"],
])("classifies %s as a %s on both sides of the card", (Front, length) => {
  const { questionTokens, answerTokens } = renderCardSides({
    questionFormat: "{{cloze:Front}}<br>{{type:Back}}{{hint:Back}}",
    answerFormat: "{{cloze:Front}}<br>{{type:Back}}{{hint:Back}}<hr>{{Back}}",
    cardOrdinal: 0,
    fieldValues: new Map([
      ["Front", Front],
      ["Back", "an answer of some length, which does not matter here"],
    ]),
    typedAnswer: "something else",
  });
  expect(lengthOfFirstText(questionTokens)).toBe(length);
  expect(lengthOfFirstText(answerTokens)).toBe(length);
});
