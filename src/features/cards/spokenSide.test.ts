import { expect, it } from "vitest";
import { renderCardSides } from "../render/renderCardSides";
import { spokenSide } from "./spokenSide";

it.each([
  [
    "only the answer of a back that repeats the question",
    "{{Front}}",
    "{{FrontSide}}<hr>{{Back}}",
    "sun",
    "sunny day",
  ],
  ["an answer that begins like the question", "{{Front}}", "{{Back}}", "sun", "sunny day"],
  ["no closed hints", "{{Front}} {{hint:Back}}", "{{Back}}", "sun", "sunny day"],
  [
    "no scripts and styles",
    "<style>b { color: red }</style><b>{{Front}}</b><script>if (1 < 2) say('x')</script>",
    "{{FrontSide}}<hr>{{Back}}[sound:sun.mp3]",
    "sun",
    "sunny day",
  ],
  ["no hidden answers of blanks", "{{cloze:Text}}", "{{cloze:Text}}", "The blank shines", "The sun shines"],
  [
    "the answer, without its comparison with the typed one",
    "{{type:Front}}",
    "{{type:Front}}",
    "blank",
    "sun",
  ],
  [
    "that there is a picture, or its alternative text",
    '<img src="a.jpg"> {{Front}}',
    '<img src="b.jpg" alt="a &lt;hot&gt; day">',
    "picture sun",
    "a <hot> day",
  ],
  [
    "the position of the mask that the question asks for",
    '<div style="display: none">{{cloze:Masks}}</div>{{Front}}<img src="a.jpg">',
    '<div style="display: none">{{cloze:Masks}}</div><img src="a.jpg"><hr>{{Back}}',
    "sun picture Mask 1 at the bottom right of the picture is the question. Which star?",
    "picture sunny day",
  ],
  ["formulas in words", "\\(\\frac{1}{2}\\)", "{{Back}}", "1/2", "sunny day"],
])("reads out %s", (_, questionFormat, answerFormat, question, answer) => {
  const fieldValues = new Map(
    Object.entries({
      Front: "sun",
      Back: "sunny<div>day</div>",
      Text: "The {{c1::sun}} shines",
      Masks:
        "{{c2::image-occlusion:rect:left=0.1}}{{c1::image-occlusion:polygon:points=.7,.8 .9,.8 .8,.9:text=Which%20star%3F}}",
    }),
  );
  const rendered = renderCardSides({
    questionFormat,
    answerFormat,
    cardOrdinal: 0,
    fieldValues,
    typedAnswer: "sum",
  });
  expect([false, true].map((isBack) => spokenSide({ rendered }, isBack, (text) => text.en))).toEqual([
    question,
    answer,
  ]);
});
