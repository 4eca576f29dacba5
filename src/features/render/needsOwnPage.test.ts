import { expect, it } from "vitest";
import { needsOwnPage } from "./needsOwnPage";

const isOwnPage = (format: string, css = "") =>
  needsOwnPage({ formats: [format], css, sides: { questionHtml: format, answerHtml: "" } });

it.each([
  [
    "a mask laid over its picture",
    '<div id="io-overlay">x</div>',
    "#io-overlay { top: 0; position:absolute; }",
  ],
  ["text that a class hides", "<p class='a secret b'>x</p>", ".card .secret, .x { display: none }"],
  ["text that a bare class hides", "<p class=secret>x</p>", "@media screen { .secret{opacity:0} }"],
  ["text without a size", "<p class=secret>x</p>", ".secret { font-size: 0px }"],
  ["pictures that a tag hides", "<img src=a.png>", ".card img { visibility: hidden }"],
  ["an article that a class writes", "<b class=m>Hund</b>", '.m::before { content: "der " }'],
  ["a power", "<math><msup><mi>x</mi><mn>2</mn></msup></math>", ""],
  ["styles in the template", "<style>.tip { display: none }</style><i class=tip>x</i>", ""],
  ["a place in the template", '<div style="position: absolute; top: 3px">x</div>', ""],
  ["a script", "<div>x</div><script>show()</script>", ""],
  ["a link with a script", `<a href="#" onclick="show()">Show</a>`, ""],
  ["a link that is one", `<a href="javascript:show()">Show</a>`, ""],
])("shows %s in a page of its own", (_, format, css) => {
  expect(isOwnPage(format, css)).toBe(true);
});

it("shows the line that a dictionary draws over a word in a page of its own", () => {
  const questionHtml = 'め<span style="position:absolute; border-top: 1px solid"></span>';
  expect(needsOwnPage({ formats: ["{{Word}}"], css: "", sides: { questionHtml, answerHtml: "" } })).toBe(
    true,
  );
});

it.each([
  ["the usual style sheet", "x", ".card { font-family: arial; color: black; } .cloze { color: blue }"],
  ["rules for what the card lacks", "<p class=secrets>x</p>", ".secret, #answer { display: none }"],
  [
    "rules for other devices",
    "<img src=a.png>",
    ".mobile img { display: none } .replay-button { position: absolute }",
  ],
  ["decorations", "<p class=tip>x</p>", ".tip::after { position: absolute } .tip:hover { opacity: 0 }"],
  [
    "signs that a class writes",
    "<p class=tip>x</p>",
    '.tip:before { content: "\\201C" } .tip:after { content: "•" }',
  ],
  ["hints", '<a class="hint">x</a>', ".hint { display: none }"],
  ["half shown text", "<p class=tip>x</p>", ".tip { opacity: 0.5; display: nonesuch }"],
  ["text about scripts", "&lt;script&gt; onclick= javascript:", ""],
  ["image masks", '<div data-io-data="x"></div><script>setup()</script>', ""],
])("leaves %s to the app's own view", (_, format, css) => {
  expect(isOwnPage(format, css)).toBe(false);
});
