import { describe, expect, it } from "vitest";
import { CardSemanticAnalyzer, type SideToAnalyze } from "./CardSemanticAnalyzer";

const analyze = (html: string, side: Partial<SideToAnalyze> = {}) =>
  CardSemanticAnalyzer.analyze({ html, isAnswerSide: false, ...side });

it.each<[string, string, Partial<SideToAnalyze>, string, string]>([
  ["options", "Q?<br>A. one<br>B. two", {}, "choice", "单选"],
  ["options whatever the kind", "Q?<br>A. one<br>B. two", { stockKind: 3 }, "choice", "单选"],
  ["the choice kind without options", "Q?", { stockKind: 8 }, "choice", "选择题"],
  ["a choice name in any case", "Q?", { notetypeName: "Multiple CHOICE" }, "choice", "单选"],
  ["masks", "x", { stockKind: 6 }, "occlusion", "图片遮罩"],
  ["the type-in kind", "x", { stockKind: 2 }, "typeAnswer", "拼写填空"],
  ["the type-to-compare kind", "x", { stockKind: 9, notetypeType: 1 }, "typeAnswer", "拼写填空"],
  ["a box to type in", '<input id="typeans">', {}, "typeAnswer", "拼写填空"],
  ["vocabulary headings before the name", "例句: …", { notetypeName: "choice" }, "vocabulary", "词汇"],
  ["a cloze name", "x", { notetypeName: "我的填空" }, "cloze", "挖空"],
  ["a blank", '<span class="cloze">x</span>', {}, "cloze", "挖空"],
  ["a cloze note type", "例句", { notetypeType: 1 }, "cloze", "挖空"],
  ["all others", "x", {}, "qa", "知识点"],
])("recognises %s", (_, html, side, type, label) => {
  expect(analyze(html, side)).toMatchObject({ type, label: { zh: label } });
});

describe("the parts of a side", () => {
  it("keeps options apart from question and answer", () => {
    const html = "Q? [sound:q.mp3]<br>A. one<br>B. two<br>C. three<hr id=answer>A. and C. are right";
    const result = analyze(html, { isAnswerSide: true, fields: new Map([["答案", "AC"]]) });
    expect(result.label.en).toBe("Multiple choice");
    expect(result.options.map(({ text, isCorrect }) => [text, isCorrect])).toEqual([
      ["one", true],
      ["two", false],
      ["three", true],
    ]);
    expect(result.questionHtml).toBe("Q? <br>");
    expect(result.answerHtml).toBe("A. and C. are right");
  });

  it("reads an answer with lettered headings as an answer", () => {
    const html = "DNA and RNA?<hr>A. DNA is double<br>B. RNA is single";
    expect(analyze(html, { isAnswerSide: true })).toMatchObject({
      type: "qa",
      questionHtml: "DNA and RNA?",
      answerHtml: "A. DNA is double<br>B. RNA is single",
    });
  });

  it("shows the whole answer side when no line divides it", () => {
    const side = { isAnswerSide: true, fields: new Map([["Back", "b"]]), questionHtml: "front" };
    expect(analyze("front<p>reading</p><p>b</p>", side)).toMatchObject({
      questionHtml: "front",
      answerHtml: "<p>reading</p><p>b</p>",
    });
    expect(analyze("front", side)).toMatchObject({ questionHtml: "front", answerHtml: "b" });
  });
});
