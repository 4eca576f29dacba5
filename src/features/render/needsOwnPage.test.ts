import { expect, it, vi } from "vitest";
import { needsOwnPage } from "./needsOwnPage";
import { renderCardSides } from "./renderCardSides";

const isOwnPage = (format: string, css = "") =>
  needsOwnPage({ formats: [format], css, sides: { questionHtml: format, answerHtml: "" } });

it.each([
  [
    "a mask laid over its picture",
    '<div id="io-overlay">x</div>',
    "#io-overlay { top: 0; position:absolute; }",
  ],
  ["text hidden by a class", "<p class='a secret b'>x</p>", ".card .secret, .x { display: none }"],
  ["text hidden by a class alone", "<p class=secret>x</p>", "@media screen { .secret{opacity:0} }"],
  ["text without a size", "<p class=secret>x</p>", ".secret { font-size: 0px }"],
  ["pictures hidden by their tag", "<img src=a.png>", ".card img { visibility: hidden }"],
  ["an article added by a class", "<b class=m>Hund</b>", '.m::before { content: "der " }'],
  ["an arrow between words", "<i>a</i><i>b</i>", 'i:not(:last-child)::after { content: " \\2192 " }'],
  ["an arrow before each line", "<ul><li>x</ul>", 'li::marker { content: "→ " }'],
  ["text in a box without height", "<p class=a>x</p>", ".a { max-height: 0; overflow: hidden }"],
  ["black on black", "<p class=a>x</p>", ".a { background: #000; color: #000 }"],
  ["a colour from a variable of the element", '<p class=a style="--c: red">x</p>', ".a { color: var(--c) }"],
  ["grid areas", "<p class=left>x</p>", ".left { grid-area: left }"],
  ["columns", "<ul><li>x</ul>", "ul { columns: 2 }"],
  ["vertical text", "x", ".card { writing-mode: vertical-rl }"],
  ["a picture behind an element", "<p class=map></p>", ".map { background: url(map.png) center }"],
  ["a picture that a filter turns black", "<img src=a.png>", "img { filter: brightness(0) }"],
  ["colours of a drawing", "<svg><path class=vein /></svg>", ".vein { fill: blue }"],
  ["a line between neighbours", "<p>x</p><p>y</p>", "p + p { border-top: 1px solid }"],
  ["nested rules", "<p class=a><b>x</b></p>", ".a { margin: 0; b { color: red } }"],
  ["rules for all screens", "<b>x</b>", "@media screen { b { color: red } }"],
  ["a style sheet in a file", "x", '@import url("_look.css"); b { margin: 0 }'],
  ["a linked style sheet", '<link href="_look.css" rel="stylesheet">x', ""],
  ["MathML", "<math><msup><mi>x</mi><mn>2</mn></msup></math>", ""],
  ["styles in the template", "<style>.tip { display: none }</style><i class=tip>x</i>", ""],
  ["an absolute position in the template", '<div style="position: absolute; top: 3px">x</div>', ""],
  ["a script", "<div>x</div><script>show()</script>", ""],
  ["a link with a script", `<a href="#" onclick="show()">Show</a>`, ""],
  ["a javascript: link", `<a href="javascript:show()">Show</a>`, ""],
])("shows %s as a page", (_, format, css) => {
  expect(isOwnPage(format, css)).toBe(true);
});

it("needs a page to hide what is not for phones, or not for the card's template", () => {
  const format = "<p class=keys>Ctrl+R</p><p class=one>x</p>";
  const isPage = (css: string, cardOrdinal?: number) =>
    needsOwnPage({ formats: [format], css, cardOrdinal, sides: { questionHtml: format, answerHtml: "" } });
  expect(isPage(".mobile .keys { display: none }")).toBe(true);
  expect(isPage(".card2 .one { display: none }")).toBe(false);
  expect(isPage(".card2 .one { display: none }", 1)).toBe(true);
});

it("needs a page for the pitch line that a dictionary draws over a word", () => {
  const questionHtml = 'め<span style="position:absolute; border-top: 1px solid"></span>';
  expect(needsOwnPage({ formats: ["{{Word}}"], css: "", sides: { questionHtml, answerHtml: "" } })).toBe(
    true,
  );
});

it.each([
  ["the usual style sheet", "x", ".card { font-family: arial; color: black; } .cloze { color: blue }"],
  ["rules that match nothing in the card", "<p class=secrets>x</p>", ".secret, #answer { display: none }"],
  [
    "rules for other devices",
    "<img src=a.png>",
    ".win img { display: none } .replay-button { position: absolute }",
  ],
  ["decorations", "<p class=tip>x</p>", ".tip::after { position: absolute } .tip:hover { opacity: 0 }"],
  [
    "decorative characters added by a class",
    "<p class=tip>x</p>",
    '.tip:before { content: "\\201C" } .tip:after { content: "•" } p::before { content: "⚠️ " }',
  ],
  [
    "styles that do not change the meaning",
    '<p class=a style="--unused: 1; background: url(&quot;https://a.test/b.png&quot;); position: relative">x</p>',
    ".a, .a:not(b) { margin: -3px; box-shadow: 0 0 2px red; animation: show 1s; order: 0; transform: translateY(-2px) scale(1.1) }",
  ],
  [
    "supported selectors",
    "<p class=a lang=de>x</p>",
    ".a:first-child, .a[lang=de] { color: red; border-left-color: blue; text-emphasis: dot; display: grid }",
  ],
  [
    "rules for other media and larger screens",
    "<b>x</b>",
    "@media print { b { order: 2 } } @media (min-width: 768px) { b { order: 2 } } @keyframes b { to { order: 2 } }",
  ],
  [
    "style sheets on the web",
    '<link rel=stylesheet href="//a.test/b.css">x',
    '@import "https://a.test/b.css";',
  ],
  ["cloze blanks", "<b class=cloze>x</b>", ".cloze { columns: 2 } .cloze::before { content: '“' }"],
  ["hints", '<a class="hint">x</a>', ".hint { display: none }"],
  ["half-transparent text", "<p class=tip>x</p>", ".tip { opacity: 0.5; display: nonesuch }"],
  ["text about scripts", "&lt;script&gt; onclick= javascript:", ""],
  ["image masks", '<div data-io-data="x"></div><script>setup()</script>', ""],
])("shows %s in the native view", (_, format, css) => {
  expect(isOwnPage(format, css)).toBe(false);
});

it("respects new properties that the browser supports, and ignores typos", () => {
  vi.stubGlobal("CSS", { supports: (name: string) => name !== "colour" });
  expect(isOwnPage("<b>x</b>", "b { sort-by: length }")).toBe(true);
  expect(isOwnPage("<b>x</b>", "b { colour: red }")).toBe(false);
  vi.unstubAllGlobals();
});

it("shows the options of a question in the native view, however they are arranged, unless they are hidden", () => {
  const format = "Capital?<div class=o>A. Rome</div><div class=o>B. Paris</div>";
  const sides = renderCardSides({
    questionFormat: format,
    answerFormat: "",
    cardOrdinal: 0,
    fieldValues: new Map(),
  });
  const isPage = (css: string) => needsOwnPage({ formats: [format], css, sides });
  expect(isPage(".o { order: 2 }")).toBe(false);
  expect(isPage(".o { display: none }")).toBe(true);
});
