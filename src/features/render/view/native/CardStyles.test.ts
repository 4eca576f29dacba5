import { expect, it } from "vitest";
import { findElements, parseHtml } from "../../../../core/text/html";
import { readCardStyles, styleOfElement } from "./CardStyles";

const [element] = findElements(
  parseHtml('<div class="back"><p><b id="x" class="a">x</b></p></div>'),
  ({ tagName }) => tagName === "b",
);

it.each([
  ["weaker rules", "#x { margin: 3px } .card p .a { margin: 2px } b { margin: 1px }", "3px"],
  ["what other elements are told", ".a p, .b .a, .back > b, .card > b, i { margin: 1px }", undefined],
  ["what needs a browser", ".a:hover, p + b, [id^=x], .card { margin: 1px }", undefined],
  ["the other theme", ".nightMode .a { margin: 1px }", undefined],
  ["other screens", "@media print { i { margin: 1px } .a { margin: 1px } } b { margin: 2px }", "2px"],
  ["what leaves the card", ".a { position: fixed; margin: -9px; background: url(x) }", undefined],
  ["room that no phone has", ".a { max-width: none; margin: 1px }", "1px"],
  ["variables without a value", "b { margin: var(--none) } p { margin: 1px }", undefined],
])("takes over a style sheet, but for %s", (_, css, margin) => {
  const { margin: found, ...others } = styleOfElement(element!, readCardStyles(css, false));
  expect(found || undefined).toBe(margin);
  expect(others).toEqual({});
});

it("takes over what is said for phones, and for the template of the card", () => {
  const css = ".mobile .a { margin: 1px } .card1 .a { padding: 1px } .card.card2 .a { padding: 2px }";
  expect(styleOfElement(element!, readCardStyles(css, false))).toEqual({ margin: "1px", padding: "1px" });
  expect(styleOfElement(element!, readCardStyles(css, false, 1))).toEqual({ margin: "1px", padding: "2px" });
});

it("takes a ground back with the ink that belongs to it, and no other", () => {
  const styleOf = (css: string) => styleOfElement(element!, readCardStyles(css, false));
  const bare = { backgroundColor: "transparent" };
  expect(styleOf("b { background: #ff9; margin: 1px } .a { background: none }")).toEqual({
    ...bare,
    margin: "1px",
  });
  expect(styleOf("b { background: #ff9; color: red } .a { background: none }").color).toContain("from red");
});

it("knows the rows of a table by their places", () => {
  const rows = findElements(parseHtml("<table><tr><tr> <tr></table>"), ({ tagName }) => tagName === "tr");
  const css = `tr:nth-child(2n) { margin: 2px } tr:last-of-type { margin: 3px }
    p:first-child, tr:not(:empty) { margin: 4px }`;
  const margins = rows.map((row) => styleOfElement(row, readCardStyles(css, false)).margin);
  expect(margins).toEqual([undefined, "2px", "3px"]);
});

it("knows elements by their attributes", () => {
  const css = `[id] { margin: 1px } b[class="a"] { padding: 2px } [id=y], [lang] { margin: 3px }`;
  expect(styleOfElement(element!, readCardStyles(css, false))).toEqual({ margin: "1px", padding: "2px" });
});

it("knows children from what lies deeper, and variables by the names that they have for each theme", () => {
  const css = `:root { --wide: 4px; --gap: var(--wide) } .card.nightMode { --wide: 8px }
    .card > .back > p > b { margin: var(--gap) var(--none, 1px) }`;
  expect(styleOfElement(element!, readCardStyles(css, false))).toEqual({ margin: "4px 1px" });
  expect(styleOfElement(element!, readCardStyles(css, true))).toEqual({ margin: "8px 1px" });
});

it("keeps lines and blanks where the card means them as they were typed", () => {
  const css = ".card { white-space: pre; font-family: Courier New, monospace }";
  expect(readCardStyles(css, false).text).toMatchObject({ whiteSpace: "pre-wrap", textAlign: "start" });
  expect(readCardStyles(".card { white-space: normal }", false).text).toBeUndefined();
});

it("finds the file of a typeface that some of the text needs, under a name that is none of the app's", () => {
  const css = `@font-face { font-family: "Nunito Variable"; src: url('_strokes.ttf') }
    .card { font-family: Arial } .a { font-family: Nunito Variable, serif }`;
  const styles = readCardStyles(css, false);
  expect([...styles.fonts]).toEqual([["card strokes ttf", "_strokes.ttf"]]);
  expect(styleOfElement(element!, styles).fontFamily).toMatch(/^"card strokes ttf", /);
});

it("sets the whole card in a typeface that it brings along, and reads all that one declaration says of another", () => {
  const css = `@font-face { font-family: signs; src: url(_signs.woff2) }
    .card { font-family: signs, serif } .a { font: italic bold 30px/1.2 Georgia }`;
  const styles = readCardStyles(css, false);
  expect(styles.text).toEqual({ fontFamily: '"card signs woff2", signs, serif' });
  expect(styleOfElement(element!, styles)).toMatchObject({
    fontWeight: "bold",
    fontStyle: "italic",
    fontFamily: "Georgia",
  });
});

it("centres long texts only where there is more than the usual style sheet", () => {
  const usual = ".card { text-align: center } .cloze { color: blue } .nightMode .cloze { color: lightblue }";
  expect(readCardStyles(usual, false).isCentred).toBe(false);
  expect(readCardStyles(`${usual} .word { font-size: 30px }`, false).isCentred).toBe(true);
  expect(readCardStyles(".word { font-size: 30px }", false).isCentred).toBe(false);
});
