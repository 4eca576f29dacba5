import { StockKind } from "../core/db/notetypes/AnkiNotetype";
import { frameProbe, leavingScript, xssSamples } from "../features/render/view/page/xssSamples";
import { ownCard, type SampleCard, sampleCards, stockCard } from "./sampleCards";

export interface GalleryCard extends SampleCard {
  /** Whether the card is rendered in a page of its own. */
  usesWebView?: boolean;
}

const basic = (id: string, front: string, back: string) => stockCard(id, StockKind.basic, [front, back]);

export const usualStyle =
  ".card { font-family: arial; font-size: 20px; text-align: center; color: black; background-color: white; }";

const beautifiedStyle = `.card { font-family: Georgia, "Noto Serif SC", serif; }
.box { padding: 18px; border-radius: 18px; background: linear-gradient(150deg, #fff7e6, #ffe3ec); color: #43302b; }
.nightMode .box { background: linear-gradient(150deg, #3a2f45, #26384d); color: #f7eee3; }
.word { font-size: 30px; font-weight: 700; } .sound { float: right; }`;

/** One card of every kind, then cards that are hard to render, then malicious ones. */
export const galleryCards: readonly GalleryCard[] = [
  ...sampleCards,
  basic("word", "ephemeral", "短暂的；转瞬即逝的"),
  basic(
    "long-texts",
    "Why do we forget, and what does the forgetting curve of Hermann Ebbinghaus say about the right moment to review?",
    "<p>艾宾浩斯发现，遗忘在学习之后立即开始，而且先快后慢。</p><p>在<b>快要忘记</b>的时候复习，每一次都会让曲线变得更平缓，因此间隔可以越来越长。</p><p>Spacing beats cramming: the effort of recalling is what makes the memory last.</p>",
  ),
  stockCard("cloze-picture", StockKind.cloze, [
    'The lake lies at <img src="lake.svg"> {{c1::2,300 m [sound:rise.wav]}}, and the air pressure is \\(p = p_0 e^{-h/H}\\), which makes {{c1::\\(\\approx 0.75\\,p_0\\)}}. {{c1::水的化学式是 {{c2::H<sub>2</sub>O}}}}。',
    "",
  ]),
  stockCard("choice-sounds", StockKind.choice, [
    "哪些声音是上升的？",
    "Ａ、[sound:rise.wav]<br>Ｂ、[sound:fall.wav]<br>Ｃ、从低到高",
    "Ａ，Ｃ",
    "",
  ]),
  basic(
    "formulas",
    "Solve \\(x^2 = 4\\) for $x &lt; 0$.<br>A pen costs $5 and a book costs $10.<br>[inline]\\sqrt{2}[/inline] and [latex]E = mc^2[/latex]",
    "\\[\\int_0^\\infty e^{-x^2}\\,dx = \\frac{\\sqrt{\\pi}}{2}\\] $$\\begin{pmatrix} a & b \\\\ c & d \\end{pmatrix}^{-1} = \\frac{1}{ad - bc}\\begin{pmatrix} d & -b \\\\ -c & a \\end{pmatrix}$$ [latex]a line<br>with $x$ in it[/latex] and \\(\\unknown{x}\\)",
  ),
  basic(
    "lists",
    "<ul><li>apples<ul><li>Cox</li><li>Boskoop</li></ul></li><li>pears</li></ul><ol><li>one</li><li>two</li></ol>",
    `<table><tr><th>tense</th><th>go</th><th>see</th></tr><tr><td>past</td><td>went</td><td>saw</td></tr><tr><td>perfect</td><td>gone</td><td>seen</td></tr></table>
<span style="color: rgb(0, 0, 0); background-color: rgb(255, 255, 255);">Pasted black on white.</span> <font color="#0000ff">Blue</font>, <span style="color: red">red</span>, <span style="color: #ffff00">yellow</span>, <span style="background-color: #ffff00">marked</span>, <span style="background: navy; color: white">on navy</span>. <span style="font-size: 24px">Large</span> and <span style="font-size: 10px">small</span>.<blockquote>A quotation.</blockquote><h3>A heading</h3>Below it, <a href="https://example.org/">a link</a>.`,
  ),
  basic(
    "scripts",
    '<div lang="ja"><ruby>図書館<rt>としょかん</rt></ruby>で<ruby>本<rt>ほん</rt></ruby>を<ruby>借<rt>か</rt></ruby>りました。</div>',
    "<div>السلام عليكم ورحمة الله</div><div>שלום עולם</div><div>Peace be upon you.</div>",
  ),
  basic(
    "pictures",
    'The <b>red</b> flag <img src="red.svg"> and the <b>blue</b> one <img src="blue.svg"> stand by the lake: <img src="lake.svg">',
    'x&lt;y <img src="gone.png"> <img src="https://example.org/remote.png">',
  ),
  basic(
    "copied",
    `<div style="width: 650px">Pages are wider than phones, <span style="white-space: nowrap">and some of their lines must not break anywhere at all.</span></div>`,
    `A drawing: <svg viewBox="0 0 32 18"><path d="M1 17 16 1 31 17Z" fill="none" stroke="black"/></svg>`,
  ),
  ownCard("broken-template", {
    qfmt: "{{#Front}}{{Front}} {{nofilter:Front}} {{Nobody}}",
    afmt: "{{/Back}} {{Back}} {{",
    fields: { Front: "front", Back: "back" },
  }),
  basic("empty", "", ""),
  {
    ...ownCard("beautified", {
      css: beautifiedStyle,
      qfmt: `<div class="box"><span class="sound">{{Sound}}</span><div class="word">{{Front}}</div><p id="count">waiting</p>{{hint:Clue}}</div><script>document.getElementById("count").textContent = "{{text:Front}}".length + " letters";</script>`,
      afmt: `{{FrontSide}}<hr id="answer"><div class="box" style="background: url('lake.svg') bottom / cover; color: white">{{Back}}<br><img src="red.svg"></div>`,
      fields: {
        Front: "entropy",
        Sound: "[sound:rise.wav]",
        Clue: "Boltzmann's grave",
        Back: "熵 \\(S = k \\ln W\\)",
      },
    }),
    usesWebView: true,
  },
  {
    ...ownCard("beautified-choice", {
      css: beautifiedStyle,
      qfmt: `<div class="box"><div class="word">{{Question}}</div></div><div class="choice-options">{{Options}}</div>`,
      afmt: `{{FrontSide}}<hr id="answer"><div class="choice-explanation">{{Explanation}}</div>`,
      fields: {
        Question: "Capital of France?",
        Options: "A. Lyon<br>B. Marseille<br>C. Paris",
        Answer: "Paris",
        Explanation: "Since the tenth century.",
      },
    }),
    usesWebView: true,
  },
  { ...sampleCards.find((card) => card.id === "masks")!, id: "beautified-masks", usesWebView: true },
  // Like cards from other programs, whose styles hide and overlay elements, and whose scripts change them.
  ownCard("imported-overlay", {
    css: `${usualStyle} #io-wrapper { position: relative; width: 100%; } #io-overlay { position: absolute; top: 0; width: 100%; z-index: 3; } #io-original { position: relative; top: 0; width: 100%; z-index: 2; } #io-wrapper img { width: 100%; }`,
    qfmt: `<div id="io-header">{{Header}}</div><div id="io-wrapper"><div id="io-overlay">{{Mask}}</div><div id="io-original">{{Image}}</div></div><a href="#" onclick="$('#io-overlay').hide(); return false">Lift the mask</a>`,
    afmt: `<div id="io-header">{{Header}}</div><div id="io-wrapper"><div id="io-original">{{Image}}</div></div>{{Remarks}}`,
    fields: {
      Header: "Which part?",
      Mask: '<img src="red.svg" style="height: 160px; object-fit: fill">',
      Image: '<img src="lake.svg">',
      Remarks: "The lake.",
    },
  }),
  ownCard("imported-wide", {
    css: ".card { width: 700px }",
    qfmt: "<p>{{Front}}</p><script>document.title = ''</script>",
    afmt: "{{Back}}",
    fields: {
      Front: "Which part of a cell makes the ATP that all the others live on?",
      Back: "mitochondria",
    },
  }),
  ownCard("imported-scripts", {
    css: `${usualStyle} .secret { display: none } .tag { background: #ffe9a8; border-radius: 6px; padding: 2px 8px }`,
    qfmt: `<span class="tag">verb</span> {{Front}}<p><a href="#" onclick="document.getElementById('tip').classList.toggle('secret'); return false">Show hint</a></p><div id="tip" class="secret">{{Hint}}</div><div id="options"></div><script>
const words = "{{Front}}".split(" ");
document.getElementById("options").innerHTML = words.map((word) => '<button onclick="pick(this)">' + word + "</button>").join(" ");
function pick(button) { button.textContent = words.length + ": " + button.textContent; }
</script>`,
    afmt: `<div id="written">?</div><img id="drawn"><script src="_write.js"></script><script>localStorage.setItem("back", "{{Back}}"); write(localStorage.getItem("back")); $("#drawn").attr("src", "red.svg");</script>`,
    fields: { Front: "to take off", Hint: "clothes, or a plane", Back: "起飞；脱下" },
  }),
  stockCard("hints", StockKind.cloze, [
    "{{c1::Paris::a&nbsp;<b>city</b>}} lies on the {{c1::Seine}}, and {{c1::4::\\(2^2\\)}} is even.",
    "",
  ]),
  stockCard("mask-labels", StockKind.imageOcclusion, [
    '<img src="lake.svg">',
    "{{c1::image-occlusion:text:left=0.1:top=0.2:width=0.4:height=0.2:text=Which%20colour%3F:fill=#1d4ed8:oi=true}}{{c0::image-occlusion:text:left=0.7:top=0.1:text=The sun:scale=1:fs=0.05}}",
    "",
    "",
    "",
  ]),
  basic(
    "notations",
    "[$]E = mc^2[/$] and \\(\\ce{2H2 + O2 -> 2H2O}\\), not $HOME/$USER [latex]\\begin{align*}a &amp;= b\\\\ c &amp;= d\\end{align*}[/latex]",
    '<ol type="A"><li>first</li><li>second</li></ol><span hidden>never seen</span>[$$]\\frac12[/$$]',
  ),
  {
    ...ownCard("hostile-leaving", {
      qfmt: "{{Front}}",
      afmt: "{{FrontSide}}<hr>{{Back}}",
      fields: { Front: `Still here${leavingScript}`, Back: "The back, too" },
    }),
    usesWebView: true,
  },
  {
    ...ownCard("hostile-endless", {
      css: ".secret { display: none }",
      qfmt: '{{Front}}<p class="secret">Hidden by the style</p><script>for (;;);</script>',
      afmt: "{{Back}}",
      fields: { Front: "Still here", Back: "The back" },
    }),
    usesWebView: true,
  },
  {
    ...basic("hostile", Object.values(xssSamples).join("<br>\n"), "Still here"),
    // Lists render previews of all cards in the app's own view, so it has to be safe, too.
    usesWebView: false,
  },
  {
    ...ownCard("hostile-page", {
      css: '@import "https://evil.example/css"; .card { background: url(https://evil.example/card.png); } </style><script>top.attacked = "css"</script>',
      qfmt: "{{Front}}",
      afmt: "{{FrontSide}}<hr>{{Back}}",
      fields: { Front: frameProbe + Object.values(xssSamples).join("<br>\n"), Back: "Still here" },
    }),
    usesWebView: true,
  },
];
