import { describe, expect, it } from "vitest";
import { findChoiceOptions } from "./choice";

const optionsOf = (html: string) =>
  findChoiceOptions(html)?.options.map(({ label, text }) => `${label}|${text}`);

describe("finding the options of a choice question", () => {
  it.each([
    ["lines", "Capital?<br>A. Rome<br>B. Paris", ["A|Rome", "B|Paris"]],
    ["lines from an editor", "Capital?<div>A. Rome</div><div>&nbsp;B. Paris</div>", ["A|Rome", "B|Paris"]],
    ["lines above the answer", "A. Rome<br>B. Paris<hr>B. Paris", ["A|Rome", "B|Paris"]],
    ["lines with colons above the answer", "A: Rome<br>B: Paris<hr>A: Rome", ["A|Rome", "B|Paris"]],
    ["paragraphs", "<p>Capital?</p><p><b>A.</b> Rome</p><p><b>B.</b> Paris</p>", ["A|Rome", "B|Paris"]],
    [
      "table rows",
      "<table><tr><td>A)</td><td>Rome</td></tr><tr><td>B)</td><td>Paris</td></tr></table>",
      ["A|Rome", "B|Paris"],
    ],
    ["full-width labels", "Ａ．罗马\nＢ、巴黎\nＣ：柏林", ["Ａ|罗马", "Ｂ|巴黎", "Ｃ|柏林"]],
    ["dots with brackets", "a.) Rome<br>b.) Paris", ["a|Rome", "b|Paris"]],
    ["spaces after the letters", "A Rome\nB Paris", ["A|Rome", "B|Paris"]],
    ["an option over two lines", "A. Rome<br>(Italy)<br><br>B. Paris", ["A|Rome (Italy)", "B|Paris"]],
    ["empty options from a template", "A. Rome<br>B. <br>C. Paris<br>D.", ["A|Rome", "C|Paris"]],
    ["entities", "A. x &lt; y<br>B. x &gt; y", ["A|x < y", "B|x > y"]],
    ["pictures", 'A. <img src="a.png"><br>B. <img src="b.png">', ["A|", "B|"]],
    ["sounds", "A. [sound:a.mp3]<br>B. [sound:b.mp3] low", ["A|", "B|low"]],
    ["formulas", "A. \\(x^2\\)<br>B. \\(2x\\)", ["A|\\(x^2\\)", "B|\\(2x\\)"]],
    [
      "a stem that begins like an option",
      "A man looks up.<br>A. He sees stars<br>B. He sleeps",
      ["A|He sees stars", "B|He sleeps"],
    ],
  ])("reads %s", (_, html, options) => {
    expect(optionsOf(html)).toEqual(options);
  });

  it.each([
    "I wandered lonely as a cloud<br>That floats on high<br>When all at once I saw a crowd,<br>A host of golden daffodils",
    "A. only one",
    "B. Paris<br>C. Rome",
    "E. coli<br>C. elegans",
    "Vitamin B<br>A simple text",
    "A：你好吗？<br>B：我很好，你呢？<br>A：也很好。",
  ])("finds no choice question in %s", (html) => {
    expect(findChoiceOptions(html)).toBeUndefined();
  });

  it("keeps the HTML around the options and inside them", () => {
    const html =
      '<div class="choice-card"><b>Which?</b><div class="choice-options">\n<div>A. <i>one</i></div><div>B. <img src="b.png"></div></div></div><hr id="answer">B';
    const block = findChoiceOptions(html)!;
    expect(block.before.trim()).toBe('<div class="choice-card"><b>Which?</b>');
    expect(block.options.map((option) => option.contentHtml)).toEqual(["<i>one</i>", '<img src="b.png">']);
    expect(block.after).toContain('<hr id="answer">B');
  });
});

it("skips labels without content, and keeps the answer below them", () => {
  const after = (html: string) => findChoiceOptions(html)?.after;
  expect(after("A. yes<br>B. no<br>C. <br>D. <br>")).toBe("<br>");
  expect(after("A. yes<br>B. no<br>C. <hr>D.")).toBe("<hr>D.");
  expect(after("A. yes<br>B. no<br>B.")).toBe("<br>B.");
});
