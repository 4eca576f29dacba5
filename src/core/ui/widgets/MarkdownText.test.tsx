import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { GrowingMarkdown } from "./GrowingMarkdown";
import { MarkdownText } from "./MarkdownText";

it("shows a block that grows, word by word, as if each state had been there from the start", () => {
  for (const text of [
    "Plants turn **light** into *sugar*, and `roots` drink (a lot) of water. 光合作用，就是这样！",
    "- one of them\n- the **second**, with more words\n  and another line\n\n  a paragraph of its own",
    "# A title of some words",
    "See [the page](https://example.com/a) for more words, or www.example.com for others",
    "a line with two spaces  \nand the next one\n1. a list of\n2. two items",
    "> said by somebody else",
    "1 of them and 2. of those",
  ]) {
    const growing = new GrowingMarkdown({});
    for (const { index } of `${text} `.matchAll(/(?<=\S)\s/g)) {
      const written = text.slice(0, index);
      const whole = new GrowingMarkdown({}).layOut(written);
      expect(renderToStaticMarkup(growing.layOut(written))).toBe(renderToStaticMarkup(whole));
    }
  }
});

it("shows a stranger's text without markup, pictures from the web, or links that do something", () => {
  const page = renderToStaticMarkup(
    <MarkdownText>
      {
        "<img src=x onerror=alert(1)> <b>b</b>\n\n![cat](https://spy.example/me) [run](javascript:alert(1)) [go](https://a.example)"
      }
    </MarkdownText>,
  );
  expect(page).not.toMatch(/<img|<b>|javascript|spy/);
  expect(page).toContain('<a href="https://a.example/" target="_blank" rel="noopener noreferrer">go</a>');
});
