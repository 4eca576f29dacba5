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

/** Small cards that used to freeze the app for minutes. */
it.each<[string, () => unknown]>([
  ["a URL of 300,000 spaces", () => page(`a{background:url(${" ".repeat(300_000)}`)],
  ["unclosed URLs", () => page(many(60_000, () => 'a{background:url("'))],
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
    "thousands of rules that match nothing in a long card",
    () =>
      needsOwnPage({
        formats: [],
        css: many(15_000, (index) => `x${index}, [x${index}] { order: 2 }`),
        sides: { questionHtml: many(50_000, (index) => `<p lang=x${index}>a`), answerHtml: "" },
      }),
  ],
  ["unclosed brackets", () => readCardStyles(`${"{".repeat(300_000)}${"/*".repeat(300_000)}`, false)],
  [
    "a value of 300,000 digits",
    () =>
      needsOwnPage({
        formats: [],
        css: `b { transform: scale(${"1".repeat(300_000)} }`,
        sides: { questionHtml: `<b style="transform: scale(${"1".repeat(300_000)}">x</b>`, answerHtml: "" },
      }),
  ],
  ["a selector of 300,000 spaces", () => readCardStyles(`b${" ".repeat(300_000)}x{color:red}`, false)],
  ["a background of 10,000 commas", () => applyInlineStyles(`background:${",".repeat(10_000)}`)],
  ["a variable name of 300,000 dashes", () => readCardStyles(`:root{${"-".repeat(300_000)}}`, false)],
  [
    "4,000 rules that match 10,000 elements",
    () => {
      const styles = readCardStyles("p>i b{color:red}".repeat(4000), false);
      const elements = findElements(parseHtml(many(10_000, () => "<b>x</b>")), () => true);
      for (const element of elements) styleOfElement(element, styles);
    },
  ],
  [
    "a tag with 50,000 style attributes",
    () =>
      needsOwnPage({
        formats: [`<a ${" style=".repeat(50_000)}`],
        css: "",
        sides: { questionHtml: "", answerHtml: "" },
      }),
  ],
  [
    "20,000 pictures",
    () => expect(AnkiTokenStreamParser.parse(many(20_000, () => "<img src=a>")).length).toBe(1000),
  ],
  [
    "unclosed readings",
    () =>
      renderTemplate("{{kana:Word}}", {
        cardOrdinal: 0,
        fieldValues: new Map([["Word", many(200_000, () => " a[")]]),
      }),
  ],
  [
    "a template that repeats the front side 3,000 times",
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
])("is not blocked by %s", async (_, read) => {
  const begun = process.cpuUsage();
  await read();
  expect(process.cpuUsage(begun).user / 1000).toBeLessThan(3000);
});

it("removes the <use> references of an exploding SVG, and keeps harmless ones", () => {
  const doubling = many(8, (level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(10)}</g>`);
  const usesIn = (markup: string) => {
    const nodes = parseHtml(`<svg>${markup}</svg>`);
    limitUses(nodes);
    return findElements(nodes, ({ tagName, attrs }) => tagName === "use" && attrs.length > 0).length;
  };
  expect(usesIn(`<circle id="g0" r="1"/>${doubling}`)).toBe(0);
  expect(usesIn('<circle id="a" r="1"/><use href="#a" x="3"/><use xlink:href="#a" x="6"/>')).toBe(2);
});
