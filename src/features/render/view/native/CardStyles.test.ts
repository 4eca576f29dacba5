import { expect, it } from "vitest";
import { findElements, parseHtml } from "../../../../core/text/html";
import { readCardStyles, styleOfElement } from "./CardStyles";

const [element] = findElements(
  parseHtml('<div class="back"><p><b id="x" class="a">x</b></p></div>'),
  ({ tagName }) => tagName === "b",
);

it.each([
  ["weaker rules", "#x { margin: 3px } .card p .a { margin: 2px } b { margin: 1px }", "3px"],
  ["rules for other elements", ".a p, .b .a, .back > b, .card > b, i { margin: 1px }", undefined],
  ["unsupported selectors", ".a:hover, p + b, [id^=x], .card { margin: 1px }", undefined],
  ["the other theme", ".nightMode .a { margin: 1px }", undefined],
  ["other media", "@media print { i { margin: 1px } .a { margin: 1px } } b { margin: 2px }", "2px"],
  ["styles that leave the card", ".a { position: fixed; margin: -9px; background: url(x) }", undefined],
  ["an unlimited width", ".a { max-width: none; margin: 1px }", "1px"],
  ["undefined variables", "b { margin: var(--none) } p { margin: 1px }", undefined],
])("applies a style sheet except for %s", (_, css, margin) => {
  const { margin: found, ...others } = styleOfElement(element!, readCardStyles(css, false));
  expect(found || undefined).toBe(margin);
  expect(others).toEqual({});
});

it("applies rules for phones and for the card's template", () => {
  const css = ".mobile .a { margin: 1px } .card1 .a { padding: 1px } .card.card2 .a { padding: 2px }";
  expect(styleOfElement(element!, readCardStyles(css, false))).toEqual({ margin: "1px", padding: "1px" });
  expect(styleOfElement(element!, readCardStyles(css, false, 1))).toEqual({ margin: "1px", padding: "2px" });
});

it("removes a background together with its own text colour, but keeps other colours", () => {
  const styleOf = (css: string) => styleOfElement(element!, readCardStyles(css, false));
  const bare = { backgroundColor: "transparent" };
  expect(styleOf("b { background: #ff9; margin: 1px } .a { background: none }")).toEqual({
    ...bare,
    margin: "1px",
  });
  expect(styleOf("b { background: #ff9; color: red } .a { background: none }").color).toContain("from red");
});

it("supports positions, such as every second row of a table", () => {
  const rows = findElements(parseHtml("<table><tr><tr> <tr></table>"), ({ tagName }) => tagName === "tr");
  const css = `tr:nth-child(2n) { margin: 2px } tr:last-of-type { margin: 3px }
    p:first-child, tr:not(:empty) { margin: 4px }`;
  const margins = rows.map((row) => styleOfElement(row, readCardStyles(css, false)).margin);
  expect(margins).toEqual([undefined, "2px", "3px"]);
});

it("supports attribute selectors", () => {
  const css = `[id] { margin: 1px } b[class="a"] { padding: 2px } [id=y], [lang] { margin: 3px }`;
  expect(styleOfElement(element!, readCardStyles(css, false))).toEqual({ margin: "1px", padding: "2px" });
});

it("supports child selectors, and variables with a value for each theme", () => {
  const css = `:root { --wide: 4px; --gap: var(--wide) } .card.nightMode { --wide: 8px }
    .card > .back > p > b { margin: var(--gap) var(--none, 1px) }`;
  expect(styleOfElement(element!, readCardStyles(css, false))).toEqual({ margin: "4px 1px" });
  expect(styleOfElement(element!, readCardStyles(css, true))).toEqual({ margin: "8px 1px" });
});

it("keeps line breaks and spaces if the card is preformatted", () => {
  const css = ".card { white-space: pre; font-family: Courier New, monospace }";
  expect(readCardStyles(css, false).text).toMatchObject({ whiteSpace: "pre-wrap", textAlign: "start" });
  expect(readCardStyles(".card { white-space: normal }", false).text).toBeUndefined();
});

it("finds the file of a font, and gives the font a name that none of the app's has", () => {
  const css = `@font-face { font-family: "Nunito Variable"; src: url('_strokes.ttf') }
    .card { font-family: Arial } .a { font-family: Nunito Variable, serif }`;
  const styles = readCardStyles(css, false);
  expect([...styles.fonts]).toEqual([["card strokes ttf", "_strokes.ttf"]]);
  expect(styleOfElement(element!, styles).fontFamily).toMatch(/^"card strokes ttf", /);
});

it("sets the whole card in a font that it contains, and supports the font shorthand", () => {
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

it("centres long texts only if the author has extended the default style sheet", () => {
  const usual = ".card { text-align: center } .cloze { color: blue } .nightMode .cloze { color: lightblue }";
  expect(readCardStyles(usual, false).isCentred).toBe(false);
  expect(readCardStyles(`${usual} .word { font-size: 30px }`, false).isCentred).toBe(true);
  expect(readCardStyles(".word { font-size: 30px }", false).isCentred).toBe(false);
});
