import { expect, it } from "vitest";
import { CardSemanticAnalyzer } from "./CardSemanticAnalyzer";
import { renderCardSides } from "./renderCardSides";

const planets = "Which planets have rings?<br>A. Earth<br>B. Saturn<br>C. Uranus";

it.each([
  [planets, "B", "{{Front}}", "单选"],
  [planets, "BC", "{{Front}}", "多选"],
  ["{{c1::Saturn}} has rings.", "", "{{cloze:Front}}", "挖空"],
  ["{{c1::Saturn}} has rings.", "", "{{type:cloze:Front}}", "拼写填空"],
  ['<img src="a.png">{{c1::image-occlusion:rect:left=0.1}}', "", "{{cloze:Front}}", "图片遮罩"],
  ["What has rings?", "Saturn", "{{Front}}", "知识点"],
])("recognizes the kind of question in %s", (Front, Answer, questionFormat, label) => {
  const fieldValues = new Map(Object.entries({ Front, Answer }));
  const card = { questionFormat, answerFormat: "{{Answer}}", cardOrdinal: 0, fieldValues };
  expect(CardSemanticAnalyzer.analyze(renderCardSides(card).questionTokens).label.zh).toBe(label);
});

it("recognizes a vocabulary card by its headings", () => {
  const section = [{ kind: "text", text: "<b>释义</b> 丰富的" }] as const;
  expect(CardSemanticAnalyzer.analyze(section).label.zh).toBe("词汇");
});
