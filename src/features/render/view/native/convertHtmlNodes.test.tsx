import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { ContainerProvider } from "../../../../core/state/atom";
import { createContainer } from "../../../../core/state/createContainer";
import { mediaStoreProvider, preferenceStoreProvider } from "../../../../core/state/services";
import { memoryMediaStore } from "../../../../platform/MediaStore";
import { memoryPreferenceStore } from "../../../../platform/PreferenceStore";
import { xssSamples } from "../page/xssSamples";
import { readCardStyles } from "./CardStyles";
import { convertHtml } from "./convertHtmlNodes";

const container = createContainer([
  mediaStoreProvider.provide(memoryMediaStore()),
  preferenceStoreProvider.provide(memoryPreferenceStore({ app_locale_lang_code: "en" })),
]);

const shown = (html: string, css = "") =>
  renderToStaticMarkup(
    <ContainerProvider store={container}>{convertHtml(html, readCardStyles(css, false))}</ContainerProvider>,
  );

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
  [
    '<iframe src="//films.example/1"></iframe>',
    '<a href="https://films.example/1" target="_blank" rel="noopener noreferrer" class="card-picture-note">▶ films.example</a>',
  ],
  ["<textarea>Dear Ms Lee</textarea>", "<pre>Dear Ms Lee</pre>"],
  ["<input type=checkbox checked>whale", "☑ whale"],
  ['<ul style="list-style: none"><li>a</li></ul>', '<ul style="list-style-type:none"><li>a</li></ul>'],
])("converts %s", (html, expected) => {
  expect(shown(html)).toBe(expected);
});

it.each(Object.entries(xssSamples))("prevents code and requests in %s", (_name, html) => {
  // An SVG becomes a picture, in which nothing runs or loads. A web page only opens when its link is tapped.
  const markup = shown(html)
    .replace(/ src="data:image\/svg\+xml,[^"]*"/g, "")
    .replace(/<a href="https:[^"]*" target="_blank" rel="noopener noreferrer"/g, "<a");
  const tags = markup.match(/<[^>]*>/g)?.join("") ?? "";
  expect(tags).not.toMatch(/\son\w+=|javascript:|(?:src|href|srcset|data|action)="|url\(/i);
  expect(tags).not.toMatch(
    /<(?:script|style|iframe|object|embed|link|meta|base|form|svg(?! viewBox)|math)\b/i,
  );
  expect(tags).not.toMatch(/fixed|z-50|z-index/);
});

it("hides a hint and the answer of a blank until they are tapped", () => {
  const hint = '<a class="hint" href="#">Show Clue</a><div class="hint" style="display:none">secret</div>';
  expect(textOf(shown(hint))).toBe("Show Clue");
  const blank = '<span class="cloze" data-cloze="secret" data-hint="city" data-ordinal="1">city</span>';
  expect(textOf(shown(blank))).toBe("city");
  const marked = blank.replace('"city"', '"a&amp;nbsp;&lt;b&gt;city&lt;/b&gt;"');
  expect(shown(marked)).toMatch(/>a\u00a0<b>city<\/b><.*aria-label="[^"]*a city[^"]*"/);
  // Style sheets also apply inside the hint.
  expect(shown(`<p>${marked}</p>`, "p > .cloze b { margin: 1px }")).toContain('<b style="margin:1px">');
});

it.each([
  ["words in a row", ".a { display: flex; gap: 9px }", "<b>sang</b> <i>sung</i> "],
  [
    "words below each other",
    ".a { display: inline-flex; flex-direction: column }",
    "<div><b>sang</b></div><div>",
  ],
])("separates elements that only a style sheet keeps apart: %s", (_, css, expected) => {
  expect(shown("<div class=a><b>sang</b><i>sung</i></div>", css)).toContain(expected);
});

it("ignores the zero width of a table from a spreadsheet", () => {
  expect(shown('<table style="width: 0px"><tr><td>x</td></tr></table>')).not.toContain("width");
});

it("inserts nothing before the first block of a column", () => {
  const column = ".a { display: flex; flex-direction: column }";
  expect(shown("<main class=a>\n<div>sang</div>\n</main>", column)).toMatch(
    /^<div[^>]*><div>sang<\/div><\/div>$/,
  );
});

it("keeps a small font size of the author, but not that of a copied page", () => {
  const sizeOf = (style: string) => /font-size:([^;"]*)/.exec(shown(`<i style="${style}">x</i>`))?.[1];
  expect(sizeOf("font-size: 14px")).toBe("0.875rem");
  expect(sizeOf("font-family: sans-serif; font-size: 14px")).toBe("max(var(--text-size), 0.875rem)");
});

it("ignores the negative indent of a pasted list, which would hide its first letters", () => {
  expect(shown('<p style="margin-left: 36pt; text-indent: -18pt">1. Mix</p>')).not.toContain("style");
});

it("supports colours in every notation, but ignores the black and white of a copied page", () => {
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
