import { describe, expect, it } from "vitest";
import { AnkiTokenStreamParser } from "./AnkiTokenStreamParser";
import { type ContentToken, sourceOf } from "./contentTokens";
import { joinFlow } from "./joinFlow";

/** Summarizes a token, so that a whole side can be compared at a glance. */
function summarize(token: ContentToken): string {
  switch (token.kind) {
    case "text":
      return token.text;
    case "audio":
      return `♪${token.fileName}`;
    case "image":
      return `▣${token.src}`;
    case "math":
      return `${token.isInline ? "ƒ" : "ƒƒ"}${token.latex ?? token.imageSrc}`;
    case "code":
      return `${token.inline ? "`" : "```"}${token.lang ? `${token.lang}:` : ""}${token.code}`;
    case "tts":
      return `☊${token.lang}:${token.text}`;
    case "occlusion":
      return `▩${token.src}:${token.shapes.map((shape) => shape.ordinal)}`;
    default:
      return token.kind;
  }
}
const parse = (html: string) => AnkiTokenStreamParser.parse(html).map(summarize);

describe("parsing a card side", () => {
  it.each([
    ["", []],
    [" \n ", []],
    ["word", ["word"]],
    ["a [sound: x.mp3 ] b", ["a ", "♪x.mp3", " b"]],
    ["[sound:Q&amp;A.mp3]", ["♪Q&A.mp3"]],
    ["[sound:]", ["[sound:]"]],
    ["Solve \\(x^2=4\\) now", ["Solve ", "ƒx^2=4", " now"]],
    ["\\(a &lt; b\\) \\(c\\)", ["ƒa < b", " ", "ƒc"]],
    ["\\[x\\]$$y<br>z$$", ["ƒƒx", "ƒƒy\nz"]],
    ["so $x_1$ and $y$.", ["so ", "ƒx_1", " and ", "ƒy", "."]],
    ["a pen costs $5 and a book costs $10", ["a pen costs $5 and a book costs $10"]],
    ["between US$5-$10", ["between US$5-$10"]],
    ["echo $HOME/$USER, $a=$b", ["echo $HOME/$USER, $a=$b"]],
    ["the $n$th, the $k$-th, 设$x$为", ["the ", "ƒn", "th, the ", "ƒk", "-th, 设", "ƒx", "为"]],
    ["[$]a[/$], [$$]b[/$$] [inline]c[/inline]", ["ƒa", ", ", "ƒƒb", " ", "ƒc"]],
    [
      String.raw`[latex]\begin{align*}a&amp;=b\end{align*}[/latex]`,
      [String.raw`ƒƒ\begin{align*}a&=b\end{align*}`],
    ],
    ["[sound:word [2].mp3] [x]", ["♪word [2].mp3", " [x]"]],
    ["a lone $$ or \\( stays", ["a lone $$ or \\( stays"]],
    ["[latex]\\frac{1}{2}<br>+ 3[/latex]", ["ƒ\\frac{1}{2}\n+ 3"]],
    ["[latex]$x$[/latex] [LaTeX]$$y$$[/LaTeX]", ["ƒx", " ", "ƒƒy"]],
    ["[latex]if $x$ then[/latex]", ["if ", "ƒx", " then"]],
    ["[latex]What is a group?[/latex]", ["What is a group?"]],
    [
      String.raw`[latex]\textbf{Both}: \begin{itemize}\item $a&lt;b$ \item $$c$$\end{itemize}[/latex]`,
      ["<b>Both</b>: <ul><li>", "ƒa<b", " <li>", "ƒƒc", "</ul>"],
    ],
    ["[inline]e^x[/inline]", ["ƒe^x"]],
    ['<img class="latex" src="latex-1.svg">', ["ƒƒlatex-1.svg"]],
    ["The <b>cat <img src='a&amp;b.png'> sat</b>", ["The <b>cat ", "▣a&b.png", " sat</b>"]],
    ["<img alt='a > b' src=c.png>", ["▣c.png"]],
    [
      '<pre><code class="language-python">if a &lt; b:<br>    return</code></pre>',
      ["```python:if a < b:\n    return"],
    ],
    ["use <code>a &amp;&amp; b</code>", ["use ", "`a && b"]],
    ["use <code>a<br>b</code>", ["use ", "```a\nb"]],
    ["<code id=typeans>\\(x\\)</code>", ["<code id=typeans>\\(x\\)</code>"]],
    ["<video src=a.mp4></video> $x$", ["<video src=a.mp4></video> ", "ƒx"]],
  ])("parses %j", (html, tokens) => {
    expect(parse(html)).toEqual(tokens);
  });

  it.each([
    '<span class="cloze" data-cloze="[sound:answer.mp3] \\(x\\)" data-hint="$y$">[...]</span>[sound:q.mp3]',
    "<a title='<img src=x.png> [sound:x.mp3]'>link</a>[sound:q.mp3]",
    "<!-- [sound:x.mp3] <img src=x.png> -->[sound:q.mp3]",
    "<script>play('[sound:x.mp3]'); if (a < b) '$x$'</script>[sound:q.mp3]",
    "<style>a::after { content: '[sound:x.mp3]' }</style>[sound:q.mp3]",
  ])("finds no tokens in attributes, comments, scripts and styles: %s", (html) => {
    expect(parse(html)).toEqual([html.replace("[sound:q.mp3]", ""), "♪q.mp3"]);
  });
});

/** Typical content of real decks, pasted from many sources. */
const realDeckHtml: [string, string, ContentToken["kind"][]][] = [
  [
    "nested lists",
    "<ul><li>fruit<ol><li>苹果<li>梨 [sound:li.mp3]</ol></li><li>\\(x\\)</li></ul>",
    ["audio", "math"],
  ],
  [
    "a table with sounds and pictures in its cells",
    '<table border="1"><tbody><tr><td colspan=2>[sound:a.mp3]</td><td><b>one <img src="1.png" width="40"></b></td></tr></tbody></table>',
    ["audio", "image"],
  ],
  [
    "inline styles",
    '<div style="text-align: left; color: rgb(255, 0, 0);"><font color="#00f">a</font> &amp; <span style="font-family: &quot;Noto Sans&quot;">b</span></div>',
    [],
  ],
  [
    "several pictures among text",
    'The <b>heart</b><br><img src="a b.png"><img src="%E5%BF%83.png"> has <i>four<img src="c.png"></i> parts',
    ["image", "image", "image"],
  ],
  ["furigana", "<ruby>漢<rp>(</rp><rt>かん</rt><rp>)</rp>字<rt>じ</rt></ruby>と 日本語[にほんご]", []],
  ["right-to-left text", '<div dir="rtl">مرحبا <b>بالعالم</b> [sound:مرحبا.mp3]</div>', ["audio"]],
  [
    "code with angle brackets",
    '<p>Use <code>Map&lt;K, V&gt;</code>:</p><pre><code class="language-ts">if (a &lt; b &amp;&amp; c) { $x = `[0]` }</code></pre>',
    ["code", "code"],
  ],
  [
    "formulas in every notation",
    "\\(a\\), \\[b\\] $c$ $$d$$ [latex]e[/latex] [inline]f[/inline] <img class=latex src=g.svg>",
    ["math", "math", "math", "math", "math", "math", "math"],
  ],
  ["broken markup", "a < b, <b>bold <i>both</b> italic</i> </div> 5 > 3 <img src=x.png", []],
];

it.each(realDeckHtml)("loses nothing of %s", (_, html, kinds) => {
  const tokens = AnkiTokenStreamParser.parse(html);
  expect(tokens.map(sourceOf).join("")).toBe(html);
  expect(tokens.map((token) => token.kind).filter((kind) => kind !== "text")).toEqual(kinds);

  const flows = joinFlow(tokens);
  expect(flows).toMatchObject([{ kind: "flow", slots: tokens.filter((token) => token.kind !== "text") }]);
});

describe("speech passages", () => {
  const [passage] = AnkiTokenStreamParser.parse(
    '[anki:tts lang=zh_CN voices="A,,B" speed=1.5 cloze_blank="] what ]" pitch=2]<b>我</b>在[...]&nbsp;吃[sound:x.mp3][/anki:tts]',
    { questionSide: false },
  );

  it("keep all settings of the voice", () => {
    expect(passage).toMatchObject({
      kind: "tts",
      lang: "zh_CN",
      text: "我在] what ] 吃",
      voices: ["A", "B"],
      speed: 1.5,
      extraAttributes: ["pitch=2"],
      questionSide: false,
    });
  });

  it.each([
    ["[tts en_US]hello[/tts]!", ["☊en_US:hello", "!"]],
    ["[tts en_US]hello[/anki:tts]!", ["☊en_US:hello", "!"]],
    ["[tts en_US]one<br>two<div>three</div>[/tts]", ["☊en_US:one two three"]],
    ["[tts zh_CN]<ruby>你<rp>(</rp><rt>nǐ</rt><rp>)</rp>好</ruby>[/tts]", ["☊zh_CN:你好"]],
    ["[tts ja_JP]<ruby>食<rt><i>た</i></ruby>べる[/tts]", ["☊ja_JP:食べる"]],
    ["[tts]hello[/tts]", ["[bad directive: anki:tts: option not set: lang]"]],
    ["[anki:tts lang=en_US]hello", ["[anki:tts lang=en_US]hello"]],
  ])("are parsed: %s", (html, tokens) => {
    expect(parse(html)).toEqual(tokens);
  });
});

describe("image masks", () => {
  const mask = (ordinal: number) =>
    `<div class="cloze" data-ordinal="${ordinal}" data-io-data="image-occlusion:rect:left=0.1"></div>`;

  it("belong to one picture, and leave other pictures and sounds as they are", () => {
    const html = `<img src="header.png"><br><img src="heart.png">\n${mask(1)}${mask(2)}<hr><img src="extra.png">[sound:x.mp3]`;
    expect(parse(html)).toEqual(["▣header.png", "<br>", "▩heart.png:1,2", "\n<hr>", "▣extra.png", "♪x.mp3"]);
  });

  it("may stand before their picture, as in other apps, and in the text of a field", () => {
    expect(parse(`${mask(1)}<img src="heart.png">`)).toEqual(["▩heart.png:1"]);
    expect(parse('{{c3::image-occlusion:rect:left=.1}}<img src="heart.png">')).toEqual(["▩heart.png:3"]);
  });

  it("get the bounds of a polygon from its points", () => {
    const html = '{{c1::image-occlusion:polygon:points=.1,.2 .3,.2 .2,.4}}<img src="heart.png">';
    expect(AnkiTokenStreamParser.parse(html)).toMatchObject([
      { shapes: [{ bounds: { left: 0.1, top: 0.2, right: 0.3, bottom: 0.4 } }] },
    ]);
  });

  it("are not found in a text about image-occlusion", () => {
    expect(parse('<img src="heart.png"> about image-occlusion: a text')).toEqual([
      "▣heart.png",
      " about image-occlusion: a text",
    ]);
  });
});
