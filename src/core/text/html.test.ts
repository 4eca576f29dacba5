import { describe, expect, it } from "vitest";
import {
  attributeOf,
  decodeEntities,
  escapeHtml,
  findElements,
  hasClass,
  isBlankHtml,
  outerHtml,
  parseHtml,
  textOf,
} from "./html";

it.each([
  ["x &lt; y &amp;&amp; y &gt; z", "x < y && y > z"],
  ["&ldquo;caf&eacute;&rdquo; &hellip;", "“café” …"],
  ["&#20013;&#x6587;", "中文"],
  ["AT&T, R&D & more", "AT&T, R&D & more"],
  ["&lt;b&gt; stays text", "<b> stays text"],
  ["&amp;lt;", "&lt;"],
])("decodes %s once", (html, text) => {
  expect(decodeEntities(html)).toBe(text);
  expect(decodeEntities(escapeHtml(text))).toBe(text);
});

it.each([
  ["<br>", true],
  [" <div><p></p></div>\n", true],
  ["<img src='map.png'>", false],
  ["<audio src=a.mp3></audio>", false],
  ["[sound:a.mp3]", false],
  ["0", false],
])("tells whether %s is blank", (html, isBlank) => {
  expect(isBlankHtml(html)).toBe(isBlank);
});

describe("parsed HTML", () => {
  it("finds elements at any depth, in reading order", () => {
    const nodes = parseHtml(
      '<p class="a x">1</p><div><span class="x">2<b>3</b></span></div><i class="xx">4</i>',
    );
    const found = findElements(nodes, (element) => hasClass(element, "x"));
    expect(found.map((element) => textOf([element]))).toEqual(["1", "23"]);
    expect(attributeOf(found[0]!, "class")).toBe("a x");
  });

  it("has a maximum depth, so that recursion does not overflow the stack", () => {
    const nodes = parseHtml(`${"<div>".repeat(50_000)}deep`);
    expect(textOf(nodes)).toBe("deep");
    expect(outerHtml(nodes)).toContain("deep");
  });
});
