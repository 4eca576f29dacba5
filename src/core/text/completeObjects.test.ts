import { expect, it } from "vitest";
import { completeObjects } from "./completeObjects";

it.each([
  ['Here they are:\n```json\n{"cards": [{"a": 1}]}\n```', [{ cards: [{ a: 1 }] }]],
  ['{"cards": [{"a": "one } {"}, {"a": "\\"two\\""}, {"a": "thr', [{ a: "one } {" }, { a: '"two"' }]],
  ["no {object} here", []],
])("finds what is whole in %s", (text, objects) => {
  expect(completeObjects(text)).toEqual(objects);
});

it.each([
  [String.raw`\(a \times b\)`, String.raw`\(a \times b\)`],
  [String.raw`\\(\\frac{1}{2}\\)`, String.raw`\(\frac{1}{2}\)`],
  [
    String.raw`\frac{1}{2} \beta \rho \text{m} \nabla x`,
    String.raw`\frac{1}{2} \beta \rho \text{m} \nabla x`,
  ],
  [String.raw`one\ntwo\r\nthree\tfour \"five\" \u0041`, 'one\ntwo\r\nthree\tfour "five" A'],
  [
    String.raw`\nnot this \u{1F600}`,
    String.raw`
not this \u{1F600}`,
  ],
])("reads the text %s as it was meant", (written, text) => {
  expect(completeObjects(`{"text": "${written}"}`)).toEqual([{ text }]);
});
