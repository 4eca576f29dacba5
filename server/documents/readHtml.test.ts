import { expect, it } from "vitest";
import { readHtml } from "./readHtml.js";

it.each([
  ["<table><tr><td><p>sol</p></td><td><p>sun</p><p>day</p></td></tr></table>", "sol | sun day |"],
  ["<p>Then <math><msup><mi>r</mi><mn>2</mn></msup></math> grows.</p>", "Then r^2 grows."],
  ["<math>\n <msub>\n <mi>a</mi>\n <mi>n</mi>\n </msub>\n</math>", "a_n"],
  ["<math><mfrac><mrow><mi>a</mi><mo>+</mo><mn>1</mn></mrow><mi>b</mi></mfrac></math>", "(a+1)/b"],
  ["<pre>if s:\n    <b>print</b>(s)</pre>", "if s:\n    print(s)"],
])("reads %s", (html, text) => {
  expect([...readHtml(html)].flatMap((block) => block.text.trim() || [])).toEqual([text]);
});
