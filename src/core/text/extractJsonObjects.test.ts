import { expect, it } from "vitest";
import { extractJsonObjects } from "./extractJsonObjects";

it.each([
  ['Here they are:\n```json\n{"cards": [{"a": 1}]}\n```', [{ cards: [{ a: 1 }] }]],
  ['{"cards": [{"a": "one } {"}, {"a": "\\"two\\""}, {"a": "thr', [{ a: "one } {" }, { a: '"two"' }]],
  ["no {object} here", []],
  ['{"a": [1, 2, ], "b": {"c": 3, },\n}', [{ a: [1, 2], b: { c: 3 } }]],
  ['{"cards": [{"a": 1}, {"a": ?}, {"a": 3}, ...]}', [{ a: 1 }, { a: 3 }]],
  ['{"a": "one"\n "b": "two"}', [{ a: "one", b: "two" }]],
  [
    "{“问题”：“什么是“光”？”，“选项”：[“A. 波”，“B. 粒子”]}",
    [{ 问题: "什么是“光”？", 选项: ["A. 波", "B. 粒子"] }],
  ],
])("finds the complete objects in %s", (text, objects) => {
  expect(extractJsonObjects(text)).toEqual(objects);
});

it.each([
  [String.raw`\(a \times b\)`, String.raw`\(a \times b\)`],
  [String.raw`\\(\\frac{1}{2}\\)`, String.raw`\(\frac{1}{2}\)`],
  [
    String.raw`\frac{1}{2} \beta \rho \text{m} \nabla x = h\nu`,
    String.raw`\frac{1}{2} \beta \rho \text{m} \nabla x = h\nu`,
  ],
  [String.raw`one\ntwo\r\nthree\tfour \"five\" \u0041`, 'one\ntwo\r\nthree\tfour "five" A'],
  [String.raw`\nnot this \u{1F600}`, "\nnot this \\u{1F600}"],
  ['the words "yes" and "no", as they are', 'the words "yes" and "no", as they are'],
  ['she said "yes"', 'she said "yes"'],
  ["two\nlines,\ta tab", "two\nlines,\ta tab"],
])("repairs the text %s", (written, text) => {
  expect(extractJsonObjects(`{"text": "${written}", "list": ["${written}", "${written}"]}`)).toEqual([
    { text, list: [text, text] },
  ]);
});

it("takes linear time for texts without an end", () => {
  const start = process.cpuUsage();
  const blanks = `{"a": ""${" ".repeat(40_000)}`;
  for (const text of ["{".repeat(40_000) + "}".repeat(40_000), `{"a": "${'", '.repeat(40_000)}`, blanks])
    expect(extractJsonObjects(text)).toEqual([]);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(1500);
});
