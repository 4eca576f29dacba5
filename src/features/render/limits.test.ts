import { expect, it } from "vitest";
import { findElements, parseHtml } from "../../core/text/html";
import { AnkiTokenStreamParser } from "./AnkiTokenStreamParser";
import { limitUses } from "./limitUses";
import { needsOwnPage } from "./needsOwnPage";
import { renderTemplate } from "./renderTemplate";
import { applyInlineStyles } from "./view/native/applyInlineStyles";
import { readCardStyles, styleOfElement } from "./view/native/CardStyles";
import { buildCardPage } from "./view/page/buildCardPage";

const many = (count: number, text: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => text(index)).join("");
const plain = {
  isAnswerSide: false,
  cardOrdinal: 0,
  colors: {},
  isDark: true,
  textScale: 1,
  readFile: async () => undefined,
};
const page = (css: string, text = "") => buildCardPage({ ...plain, css, tokens: [{ kind: "text", text }] });

/** What small cards of strangers did to hold the app up for minutes. */
it.each<[string, () => unknown]>([
  ["an address of nothing but blanks", () => page(`a{background:url(${" ".repeat(300_000)}`)],
  ["addresses that never end", () => page(many(60_000, () => 'a{background:url("'))],
  [
    "thousands of rules that hide something",
    () =>
      needsOwnPage({
        formats: [],
        css: many(40_000, (index) => `.x${index}{display:none}`),
        sides: { questionHtml: many(2000, () => "<p class=y>a</p>"), answerHtml: "" },
      }),
  ],
  [
    "thousands of rules for what a long card lacks",
    () =>
      needsOwnPage({
        formats: [],
        css: many(15_000, (index) => `x${index}, [x${index}] { order: 2 }`),
        sides: { questionHtml: many(50_000, (index) => `<p lang=x${index}>a`), answerHtml: "" },
      }),
  ],
  [
    "brackets that nothing closes",
    () => readCardStyles(`${"{".repeat(300_000)}${"/*".repeat(300_000)}`, false),
  ],
  [
    "a value of nothing but digits",
    () =>
      needsOwnPage({
        formats: [],
        css: `b { transform: scale(${"1".repeat(300_000)} }`,
        sides: { questionHtml: `<b style="transform: scale(${"1".repeat(300_000)}">x</b>`, answerHtml: "" },
      }),
  ],
  ["a selector of nothing but blanks", () => readCardStyles(`b${" ".repeat(300_000)}x{color:red}`, false)],
  ["a background of nothing but commas", () => applyInlineStyles(`background:${",".repeat(10_000)}`)],
  ["a variable without a name", () => readCardStyles(`:root{${"-".repeat(300_000)}}`, false)],
  [
    "a rule for each element, a thousand times",
    () => {
      const styles = readCardStyles("p>i b{color:red}".repeat(4000), false);
      const elements = findElements(parseHtml(many(10_000, () => "<b>x</b>")), () => true);
      for (const element of elements) styleOfElement(element, styles);
    },
  ],
  [
    "attributes that look for a place",
    () =>
      needsOwnPage({
        formats: [`<a ${" style=".repeat(50_000)}`],
        css: "",
        sides: { questionHtml: "", answerHtml: "" },
      }),
  ],
  [
    "tiny pictures without end",
    () => expect(AnkiTokenStreamParser.parse(many(20_000, () => "<img src=a>")).length).toBe(1000),
  ],
  [
    "readings that never end",
    () =>
      renderTemplate("{{kana:Word}}", {
        cardOrdinal: 0,
        fieldValues: new Map([["Word", many(200_000, () => " a[")]]),
      }),
  ],
  [
    "a front side that is repeated",
    () => {
      const questionHtml = "x".repeat(100_000);
      const html = renderTemplate("{{FrontSide}}".repeat(3000), {
        cardOrdinal: 0,
        fieldValues: new Map(),
        questionHtml,
      });
      expect(html.length).toBeLessThan(2_000_000);
    },
  ],
])("is not held up by %s", async (_, read) => {
  const begun = process.cpuUsage();
  await read();
  expect(process.cpuUsage(begun).user / 1000).toBeLessThan(3000);
});

it("takes the repetitions of a drawing that doubles itself, and leaves honest ones alone", () => {
  const doubling = many(8, (level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(10)}</g>`);
  const usesIn = (markup: string) => {
    const nodes = parseHtml(`<svg>${markup}</svg>`);
    limitUses(nodes);
    return findElements(nodes, ({ tagName, attrs }) => tagName === "use" && attrs.length > 0).length;
  };
  expect(usesIn(`<circle id="g0" r="1"/>${doubling}`)).toBe(0);
  expect(usesIn('<circle id="a" r="1"/><use href="#a" x="3"/><use xlink:href="#a" x="6"/>')).toBe(2);
});
