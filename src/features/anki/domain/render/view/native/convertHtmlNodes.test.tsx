import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { ContainerProvider } from "../../../../../../core/state/atom";
import { createContainer } from "../../../../../../core/state/createContainer";
import { mediaStoreProvider, preferenceStoreProvider } from "../../../../../../core/state/services";
import { parseHtml } from "../../../../../../core/text/html";
import { memoryMediaStore } from "../../../../../../platform/MediaStore";
import { memoryPreferenceStore } from "../../../../../../platform/PreferenceStore";
import { applyStyleRules, readStyleRules } from "../../styleRules";
import { hostileContent } from "../page/hostileContent";
import { convertHtml, convertHtmlNodes } from "./convertHtmlNodes";

const container = createContainer([
  mediaStoreProvider.provide(memoryMediaStore()),
  preferenceStoreProvider.provide(memoryPreferenceStore({ app_locale_lang_code: "en" })),
]);

const shown = (html: string) =>
  renderToStaticMarkup(<ContainerProvider store={container}>{convertHtml(html)}</ContainerProvider>);

const textOf = (markup: string) => markup.replace(/<[^>]*>/g, "");

it.each([
  ["<ul><li>apples</li><li>pears</li></ul>", "<ul><li>apples</li><li>pears</li></ul>"],
  [
    "<table>\n<tr>\n<td colspan=2>a</td></tr></table>",
    '<table><tbody><tr><td colSpan="2">a</td></tr></tbody></table>',
  ],
  ["<ruby>漢<rt>かん</rt></ruby>", "<ruby>漢<rt>かん</rt></ruby>"],
  ["x&lt;y <b>bold</b>", "x&lt;y <b>bold</b>"],
  ["<p>one<p>two", '<div class="card-paragraph">one</div><div class="card-paragraph">two</div>'],
  ['<span style="font-weight: bold; position: fixed">b</span>', '<span style="font-weight:bold">b</span>'],
  [
    '<ol type="A"><li value="3">c</li></ol>',
    '<ol style="list-style-type:upper-alpha"><li value="3">c</li></ol>',
  ],
  ["<b hidden>x</b>", '<b style="display:none">x</b>'],
  ['<b style="visibility: hidden">x</b>', '<b style="visibility:hidden">x</b>'],
  ['<b style="visibility: visible">x</b>', "<b>x</b>"],
  ["<marquee>moves</marquee>", "<span>moves</span>"],
  [
    '<a href="https://example.org/a?b=1">link</a>',
    '<a href="https://example.org/a?b=1" target="_blank" rel="noopener noreferrer">link</a>',
  ],
])("keeps what a card means by %s", (html, expected) => {
  expect(shown(html)).toBe(expected);
});

it.each([
  ["the card itself, and what asks for a browser", ".card, .a:hover, p > b, p .cloze { margin: 1px }", ""],
  ["what stands elsewhere", ".a p, .b .a { margin: 1px }", ""],
  ["the other theme", ".nightMode .a { margin: 1px }", ""],
  ["other screens", "@media print { i { margin: 1px } .a { margin: 1px } } b { margin: 2px }", "margin:2px;"],
  ["weaker rules", "#x { margin: 3px } .card p .a { margin: 2px } b { margin: 1px }", "margin:3px;"],
  ["what the element says otherwise", "b { font-weight: 400; text-align: left }", "text-align:left;"],
  ["what leaves the card", ".a { position: fixed; margin: -9px; background: url(x) }", ""],
])("takes over a style sheet, but for %s", (_, css, expected) => {
  const nodes = parseHtml('<p><b id="x" class="a" style="font-weight: 700">x</b></p>');
  applyStyleRules(nodes, readStyleRules(css, false));
  const style = /<b style="([^"]*)/.exec(renderToStaticMarkup(convertHtmlNodes(nodes, [])))?.[1];
  expect(`${style};`.replace("font-weight:700;", "")).toBe(expected);
});

it.each(Object.entries(hostileContent))("lets nothing run or load: %s", (_name, html) => {
  // A drawing is a picture of its own, in which nothing runs or loads.
  const markup = shown(html).replace(/ src="data:image\/svg\+xml,[^"]*"/g, "");
  const tags = markup.match(/<[^>]*>/g)?.join("") ?? "";
  expect(tags).not.toMatch(/\son\w+=|javascript:|(?:src|href|srcset|data|action)="|url\(/i);
  expect(tags).not.toMatch(
    /<(?:script|style|iframe|object|embed|link|meta|base|form|svg(?! viewBox)|math)\b/i,
  );
  expect(tags).not.toMatch(/fixed|z-50|z-index/);
});

it("hides a hint until it is asked for, and the word that a blank stands for", () => {
  const hint = '<a class="hint" href="#">Show Clue</a><div class="hint" style="display:none">secret</div>';
  expect(textOf(shown(hint))).toBe("Show Clue");
  const blank = '<span class="cloze" data-cloze="secret" data-hint="city" data-ordinal="1">city</span>';
  expect(textOf(shown(blank))).toBe("city");
  const marked = blank.replace('"city"', '"a&amp;nbsp;&lt;b&gt;city&lt;/b&gt;"');
  expect(shown(marked)).toMatch(/>a\u00a0<b>city<\/b><.*aria-label="[^"]*a city[^"]*"/);
});

it("takes colours in every notation, and leaves out those of the page that a text was copied from", () => {
  const colorOf = (style: string) => /color:[^;"]*/.exec(shown(`<b style="${style}">x</b>`))?.[0];
  for (const color of ["#abc", "#aabbcc", "red", "rgb(1, 2, 3)", "hsl(120 50% 50%)"]) {
    expect(colorOf(`color: ${color}`)).toContain(`from ${color} `);
  }
  for (const page of [
    "color: rgb(0, 0, 0); background-color: rgb(255, 255, 255)",
    "color: #333; background: #f9f9f9",
  ])
    expect(colorOf(page)).toBeUndefined();
  expect(colorOf("color: url(https://evil.example)")).toBeUndefined();
});
