import { expect, it } from "vitest";
import { optionTextToHtml, parseExpansionSections } from "./expansionSections";

const options = ["A. Apple", "- **B**) Sky", "C：All of the above", "D. Sea"];

/** Returns the correct letters, and the explanation or else the text after the question. */
function quizWith(answer: string) {
  const [question, ...after] = parseExpansionSections(["Which is red?", ...options, "", answer].join("\n"));
  const right = question?.options?.flatMap(({ label, isCorrect }) => (isCorrect ? label : []));
  return [right?.join(""), question?.explanation ?? after.map(({ text }) => text.trim()).join("")];
}

it.each([
  ["答案：A", "A", ""],
  ["**正确答案：B、D**", "BD", ""],
  ["答案：AB", "AB", ""],
  ["答案：**B**", "B", ""],
  ["Answers: B", "B", ""],
  ["Answer: b, d", "BD", ""],
  ["The correct answer is B", "B", "The correct answer is B"],
  ["答案：A，因为苹果是红色", "A", "答案：A，因为苹果是红色"],
  ["Answer: All of the above", "", "Answer: All of the above"],
  ["答案：E", "", "答案：E"],
  ["Think about it first.", "", "Think about it first."],
])("reads the answer in “%s”", (line, right, rest) => {
  expect(quizWith(line)).toEqual([right, rest]);
});

it("separates questions from text, and needs at least two options", () => {
  const text =
    "Intro.\n\nFirst?\nA. 1\nB. 2\n答案：B\n\n## Between\nA. only one\n\nSecond?\nA. x\nB. y\nA. z";
  expect(
    parseExpansionSections(text).map(({ text, options }) => [text.trim(), options?.length ?? 0]),
  ).toEqual([
    ["Intro.", 0],
    ["First?", 2],
    ["## Between\nA. only one", 0],
    ["Second?", 2],
    ["A. z", 0],
  ]);
  expect(parseExpansionSections(" \n")).toEqual([]);
});

it("holds back the explanation of an answer, but not the text after it", () => {
  const text =
    "First?\nA. 1\nB. 2\nAnswer: B\n\nOne is odd.\n\nSecond?\n\nA. x\nB. y\nAnswer: A\n\n## Next\nRead on.";
  expect(parseExpansionSections(text).map(({ text, explanation }) => [text.trim(), explanation])).toEqual([
    ["First?", "One is odd."],
    ["Second?", undefined],
    ["## Next\nRead on.", undefined],
  ]);
});

it("escapes HTML in options, and loads no sounds or pictures", () => {
  const [quiz] = parseExpansionSections(
    "Which?\nA. [sound:https://spy.example/a.mp3]\nB. ![x](https://spy.example)",
  );
  expect(quiz?.options?.flatMap(({ tokens }) => tokens.map(({ kind }) => kind))).toEqual(["text", "text"]);
  expect(optionTextToHtml("**key** & *note* <img src=x>")).toBe(
    "<b>key</b> &amp; <i>note</i> &lt;img src=x&gt;",
  );
});

it("lets screen readers read an option without its Markdown, but with its other signs", () => {
  const [quiz] = parseExpansionSections("Which is true?\nA. **2*3** is 6\nB. `a<b` is a tag");
  expect(quiz?.options?.map(({ text }) => text)).toEqual(["2*3 is 6", "a<b is a tag"]);
});
