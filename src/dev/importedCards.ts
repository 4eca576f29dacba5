/** `css` is added to the usual style sheet. */
export type ImportedCard = readonly [name: string, html: string, css?: string];

const onBackground = (color: string) =>
  `<div style="background: ${color}">text <a href="https://example.org/">link</a> <code>code</code> <mark>mark</mark> <b class="cloze">blank</b> <ruby>漢<rt>かん</rt></ruby><blockquote>quote</blockquote></div>`;

/**
 * What imported cards expect from the app's view, one feature each. A journey compares their text with that
 * of a plain page, and gallery.html?card=imported shows both. To add a card, copy the relevant part of its
 * HTML and CSS. Pictures come from the gallery.
 */
export const importedCards: readonly ImportedCard[] = [
  // Words and their order.
  ["an article added by a class", "<b class=m>Hund</b> bellt", '.m::before { content: "der " }'],
  [
    "steps that a style sheet counts",
    "<div class=s><p>boil</p><p>stir</p></div>",
    '.s { counter-reset: n } .s p::before { counter-increment: n; content: counter(n) ". " }',
  ],
  ["words in a flexbox", "<div class=r><b>sang</b><i>sung</i></div>", ".r { display: flex; gap: 12px }"],
  ["words separated by margins", '<span style="margin-right: 20px">go</span><span>went</span>'],
  [
    "words in reverse order",
    "<div class=r><b>second</b><b>first</b></div>",
    ".r { display: flex; flex-direction: row-reverse; justify-content: start; gap: 9px }",
  ],
  ["spans on lines of their own", "<span>犬</span><span>dog</span>", "span { display: block }"],
  [
    "a table of spans",
    "<div class=t><div class=r><span>past</span><span>went</span></div><div class=r><span>perfect</span><span>gone</span></div></div>",
    ".t { display: table; width: 100% } .r { display: table-row } .r span { display: table-cell }",
  ],
  [
    "a fraction",
    "<span class=f><i>way</i><i class=b>time</i></span> = speed",
    ".f { display: inline-block; vertical-align: middle } .f i { display: block } .b { border-top: 1px solid black }",
  ],
  ["lines of every kind", "one<br>two<div>three</div>four<p>five</p>six&nbsp;seven"],
  ["lines as they were typed", "roses are red,\nviolets are blue", ".card { white-space: pre-line }"],
  ["code in lines", "<pre>SELECT *<br>FROM t<br>  WHERE x</pre>"],
  [
    "a poem from top to bottom",
    "床前明月光<br>疑是地上霜",
    ".card { writing-mode: vertical-rl; height: 200px }",
  ],
  [
    "Arabic with a table from right to left",
    '<div class=a>كتاب</div><table dir="rtl"><tr><td>مفرد</td><td>جمع</td></tr></table>',
    ".a { direction: rtl }",
  ],
  // Readings.
  ["readings above characters", "<ruby>图<rt>tú</rt>书<rt>shū</rt></ruby>"],
  [
    "readings as blocks above characters",
    "<span class=w><i>nǐ</i>你</span><span class=w><i>hǎo</i>好</span>",
    ".w { display: inline-block; margin: 0 4px } .w i { display: block }",
  ],
  // Hidden texts.
  ["a text that its element hides", 'word <b style="display: none">secret</b>'],
  [
    "a text for large screens",
    "word <b class=desk>long text</b>",
    "@media (max-width: 600px) { .desk { display: none } }",
  ],
  [
    "text for devices with a keyboard",
    "word <b class=keys>press Ctrl+R</b>",
    ".mobile .keys { display: none }",
  ],
  [
    "text that only one template shows",
    "<b class=one>to the word</b><b class=two>to its meaning</b>",
    ".card1 .two, .card2 .one { display: none } .card1 .one { text-transform: uppercase }",
  ],
  [
    "text in the colour of its background",
    "word <b class=tip>secret</b>",
    ".tip { background: black; color: black }",
  ],
  // Pictures.
  [
    "a mask over its picture",
    '<div class=p><img src="lake.svg"><img class=m src="red.svg"></div>',
    ".p { position: relative } .p img { width: 300px } .p .m { position: absolute; left: 40px; top: 40px; width: 90px }",
  ],
  [
    "pictures among words",
    'the <img src="red.svg"> flag, a <svg width="20" height="20"><circle cx="9" cy="9" r="9" /></svg> sun and <img src="lake.svg" style="width: 1600px; height: 400px">',
  ],
  ["text to expand", "word <details><summary>more</summary><p>secret</p></details>"],
  // Widths and margins.
  [
    "a table wider than a phone",
    `<table width="900"><tr>${"<td>immunoglobulin</td>".repeat(6)}</tr></table>`,
    "td { white-space: nowrap }",
  ],
  ["a table from a spreadsheet", '<table style="width: 0px"><tr><td>net</td><td>gross</td></tr></table>'],
  [
    "a list from a word processor",
    '<p style="margin-left: 36pt; text-indent: -18pt">1.<span style="font: 7pt Times">&nbsp;&nbsp; </span>Preheat the oven and wait until it is hot, which takes ten minutes, or fifteen if it is as old as ours</p>',
  ],
  [
    "a part of a wide page",
    '<div style="width: 720px">Its lines go on, <span style="white-space: nowrap">and some of them must not break anywhere at all</span></div>',
  ],
  // Colours.
  [
    "text on coloured backgrounds",
    ["#ffe9c7", "#2b2b2b", "#ffff00", "#7a8fa6", "#b00020"].map(onBackground).join(""),
  ],
  [
    "a half-transparent background",
    "<div class=b>white on shade</div><i class=g>gold</i>",
    ".b { background: rgba(0, 0, 0, 0.75); color: white } .g { background: rgba(255, 215, 0, 0.3) }",
  ],
  [
    "colours as attributes",
    '<table bgcolor="#ffffcc"><tr><td>cell<td bgcolor="navy"><font color="white">navy</font></table><font color="#000080">ink</font>',
  ],
  [
    "colours copied from a page",
    '<span style="color: rgb(0, 0, 0); background-color: rgb(255, 255, 255)">black on white,</span> <span style="color: #00f">blue</span>, <span style="background: yellow">marked <b style="color: blue">blue</b></span>',
  ],
  ["grey copied from a dark page", '<span style="color: rgb(236, 236, 236)">quote</span>'],
  [
    "a page with a script and wide margins",
    '<p>Which part of a cell makes the ATP that all the others live on?</p><script>document.title = ""</script>',
    ".card { margin: 0 40px }",
  ],
  [
    "a page with a script and colours of its own",
    '<div class=h>Biology</div><div class=b>What makes <b>ATP</b>?</div><table bgcolor="#ffffcc"><tr><td>cell<td bgcolor="navy"><font color="white">navy</font></table><font color="#000080">ink</font> <i style="color: rgb(0, 0, 0)">black</i> <i style="color: var(--ink)">named</i><script>document.title = ""</script>',
    ":root { --ink: #222 } .card { color: #1f2937; background: #f3f4f6 } .h { color: white; background: #764ba2 } .b { background: white } .b b { color: #3730a3 }",
  ],
  ["a dark card", "ephemeral <b>short</b>", ".card { color: #eee; background: #222 } b { color: #ffd166 }"],
];
