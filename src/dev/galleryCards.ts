import { frameProbe, hostileContent } from "../features/anki/domain/render/view/hostileContent";

export interface GalleryCard {
  id: string;
  /** What the card is there to show. */
  title: string;
  fields: Record<string, string>;
  questionFormat: string;
  answerFormat: string;
  cardOrdinal?: number;
  typedAnswer?: string;
  selectedOptionLabel?: string;
  css?: string;
  mode?: "native" | "webview";
}

const answerRule = `{{FrontSide}}<hr id="answer">`;
const basic = { questionFormat: "{{Front}}", answerFormat: `${answerRule}{{Back}}` };
const cloze = {
  questionFormat: "{{cloze:Text}}",
  answerFormat: "{{cloze:Text}}{{#Back Extra}}<hr>{{Back Extra}}{{/Back Extra}}",
};
const choice = {
  questionFormat: `<div class="choice-card"><div class="choice-question">{{Question}}</div><div class="choice-options">{{Options}}</div></div>`,
  answerFormat: `${answerRule}<div class="choice-answer-section"><div class="choice-correct-badge">正确答案：<span class="choice-answer-key">{{Answer}}</span></div>{{#Explanation}}<div class="choice-explanation">{{Explanation}}</div>{{/Explanation}}</div>`,
};

const beautified = {
  mode: "webview" as const,
  css: `.card { font-family: Georgia, "Noto Serif SC", serif; }
.box { padding: 18px; border-radius: 18px; background: linear-gradient(150deg, #fff7e6, #ffe3ec); color: #43302b; }
.nightMode .box { background: linear-gradient(150deg, #3a2f45, #26384d); color: #f7eee3; }
.word { font-size: 30px; font-weight: 700; } .sound { float: right; }`,
};

export const galleryCards: GalleryCard[] = [
  {
    id: "word",
    title: "A word",
    ...basic,
    fields: { Front: "ephemeral", Back: "短暂的；转瞬即逝的" },
  },
  {
    id: "entry",
    title: "A dictionary entry, without a line before the answer",
    questionFormat: "{{Word}} {{Sound}}",
    answerFormat:
      "{{FrontSide}}<br>{{Reading}}<div>{{Meaning}}</div><div style='color: rgb(100, 116, 139); font-style: italic'>{{Example}}</div>{{tts en_US:Example}}",
    fields: {
      Word: "resilient",
      Sound: "[sound:rise.wav]",
      Reading: "/rɪˈzɪliənt/",
      Meaning: "<b>adj.</b> 有弹性的；能迅速恢复的",
      Example: "She is <u>resilient</u> enough to start again.",
    },
  },
  {
    id: "sentence",
    title: "Long texts in both languages",
    ...basic,
    fields: {
      Front:
        "Why do we forget, and what does the forgetting curve of Hermann Ebbinghaus say about the right moment to review?",
      Back: "<p>艾宾浩斯发现，遗忘在学习之后立即开始，而且先快后慢。</p><p>在<b>快要忘记</b>的时候复习，每一次都会让曲线变得更平缓，因此间隔可以越来越长。</p><p>Spacing beats cramming: the effort of recalling is what makes the memory last.</p>",
    },
  },
  {
    id: "cloze",
    title: "A text with blanks, one with a hint, one inside another",
    ...cloze,
    fields: {
      Text: "{{c1::Canberra::city}} was {{c2::founded}} in {{c1::1913}} as the capital of {{c3::Australia}}.<br><br>{{c1::水的化学式是 {{c2::H<sub>2</sub>O}}}}。",
      "Back Extra": "It lies between Sydney and Melbourne.",
    },
  },
  {
    id: "cloze-picture",
    title: "Blanks around a picture, a sound and a formula",
    ...cloze,
    fields: {
      Text: 'The lake lies at <img src="lake.svg"> {{c1::2,300 m [sound:rise.wav]}}, and the air pressure is \\(p = p_0 e^{-h/H}\\), which makes {{c1::\\(\\approx 0.75\\,p_0\\)}}.',
      "Back Extra": "",
    },
  },
  {
    id: "type",
    title: "An answer to type, with a slip",
    questionFormat: "{{Front}}<br>{{type:Back}}",
    answerFormat: `${answerRule}{{type:Back}}`,
    fields: { Front: "「图书馆」用英语怎么说？", Back: "library" },
    typedAnswer: "libary",
  },
  {
    id: "type-cloze",
    title: "Two blanks to type",
    questionFormat: "{{type:cloze:Text}}",
    answerFormat: "{{type:cloze:Text}}",
    fields: { Text: "Romeo loves {{c1::Juliet}}, and Tristan loves {{c1::Isolde::an Irish princess}}." },
    typedAnswer: '{"0":"Juliet","1":"Isolda"}',
  },
  {
    id: "choice",
    title: "A choice question, answered wrongly",
    ...choice,
    fields: {
      Question: "Which planet has the shortest day?",
      Options: "A. Earth<br>B. <b>Jupiter</b><br>C. Mercury<br>D. Venus, whose day is longer than its year",
      Answer: "B",
      Explanation: "Jupiter turns once in 9 hours and 56 minutes.",
    },
    selectedOptionLabel: "D",
  },
  {
    id: "choice-sounds",
    title: "Several right ones, with sounds to choose from",
    ...choice,
    fields: {
      Question: "哪些声音是上升的？",
      Options: "Ａ、[sound:rise.wav]<br>Ｂ、[sound:fall.wav]<br>Ｃ、从低到高",
      Answer: "Ａ，Ｃ",
      Explanation: "",
    },
  },
  {
    id: "masks",
    title: "A picture with masks",
    questionFormat: "{{#Header}}<div>{{Header}}</div>{{/Header}}{{Image}}{{cloze:Occlusions}}",
    answerFormat:
      "{{#Header}}<div>{{Header}}</div>{{/Header}}{{Image}}{{cloze:Occlusions}}{{#Back Extra}}<div>{{Back Extra}}</div>{{/Back Extra}}",
    fields: {
      Header: "Parts of a flower [sound:rise.wav]",
      Image: '<img src="flower%20parts.svg">',
      Occlusions: [
        "{{c1::image-occlusion:rect:left=0.8:top=0.26:width=0.13:height=0.08:fill=#f59e0b:oi=true:id=a}}",
        "{{c2::image-occlusion:ellipse:left=0.71:top=0.05:width=0.17:height=0.09:fill=#10b981:oi=true:id=b}}",
        "{{c3::image-occlusion:rect:left=0.82:top=0.74:width=0.1:height=0.08:oi=false:id=c}}",
        "{{c4::image-occlusion:polygon:left=0.17:top=0.66:width=0.14:height=0.08:points=0.17,0.66;0.31,0.66;0.29,0.75;0.18,0.74:fill=#8b5cf6:oi=true:id=d}}",
      ].join("\n"),
      "Back Extra": "The sepals once closed the bud.",
    },
  },
  {
    id: "formulas",
    title: "Formulas in every notation, and a price",
    ...basic,
    fields: {
      Front:
        "Solve \\(x^2 = 4\\) for $x &lt; 0$.<br>A pen costs $5 and a book costs $10.<br>[inline]\\sqrt{2}[/inline] and [latex]E = mc^2[/latex]",
      Back: "\\[\\int_0^\\infty e^{-x^2}\\,dx = \\frac{\\sqrt{\\pi}}{2}\\] $$\\begin{pmatrix} a & b \\\\ c & d \\end{pmatrix}^{-1} = \\frac{1}{ad - bc}\\begin{pmatrix} d & -b \\\\ -c & a \\end{pmatrix}$$ [latex]a line<br>with $x$ in it[/latex] and \\(\\unknown{x}\\)",
    },
  },
  {
    id: "code",
    title: "Code with angle brackets",
    ...basic,
    fields: {
      Front: "What does <code>Array&lt;T&gt;</code> give for <code>at(-1)</code>?",
      Back: '<pre><code class="language-ts">function last&lt;T&gt;(items: T[]): T | undefined {\n  return items.at(-1); // undefined when a &lt; b &amp;&amp; empty\n}</code></pre>The last item.',
    },
  },
  {
    id: "lists",
    title: "Lists, a table, and the colours of an editor",
    ...basic,
    fields: {
      Front:
        "<ul><li>apples<ul><li>Cox</li><li>Boskoop</li></ul></li><li>pears</li></ul><ol><li>one</li><li>two</li></ol>",
      Back: `<table><tr><th>tense</th><th>go</th><th>see</th></tr><tr><td>past</td><td>went</td><td>saw</td></tr><tr><td>perfect</td><td>gone</td><td>seen</td></tr></table>
<span style="color: rgb(0, 0, 0); background-color: rgb(255, 255, 255);">Pasted black on white.</span> <font color="#0000ff">Blue</font>, <span style="color: red">red</span>, <span style="color: #ffff00">yellow</span>, <span style="background-color: #ffff00">marked</span>, <span style="background: navy; color: white">on navy</span>. <span style="font-size: 24px">Large</span> and <span style="font-size: 10px">small</span>.<blockquote>A quotation.</blockquote><h3>A heading</h3>Below it, <a href="https://example.org/">a link</a>.`,
    },
  },
  {
    id: "scripts",
    title: "Furigana, and text from right to left",
    ...basic,
    fields: {
      Front:
        '<div lang="ja"><ruby>図書館<rt>としょかん</rt></ruby>で<ruby>本<rt>ほん</rt></ruby>を<ruby>借<rt>か</rt></ruby>りました。</div>',
      Back: "<div>السلام عليكم ورحمة الله</div><div>שלום עולם</div><div>Peace be upon you.</div>",
    },
  },
  {
    id: "hints",
    title: "Hints that wait for a tap",
    questionFormat: "{{Front}}{{hint:Clue}}",
    answerFormat: `${answerRule}{{Back}}`,
    fields: {
      Front: "Capital of Mongolia?",
      Clue: "It means <b>red hero</b>. [sound:fall.wav]",
      Back: "Ulaanbaatar",
    },
  },
  {
    id: "pictures",
    title: "Pictures among text, a missing one, and one from the web",
    ...basic,
    fields: {
      Front:
        'The <b>red</b> flag <img src="red.svg"> and the <b>blue</b> one <img src="blue.svg"> stand by the lake: <img src="lake.svg">',
      Back: 'x&lt;y <img src="gone.png"> <img src="https://example.org/remote.png">',
    },
  },
  {
    id: "broken",
    title: "A broken template",
    questionFormat: "{{#Front}}{{Front}} {{nofilter:Front}} {{Nobody}}",
    answerFormat: "{{/Back}} {{Back}} {{",
    fields: { Front: "front", Back: "back" },
  },
  {
    id: "empty",
    title: "Nothing on the card",
    ...basic,
    fields: { Front: "", Back: "" },
  },
  {
    id: "beautified",
    title: "A page of its own: style sheet, script, sound, formula, hint",
    ...beautified,
    questionFormat: `<div class="box"><span class="sound">{{Sound}}</span><div class="word">{{Front}}</div><p id="count">waiting</p>{{hint:Clue}}</div><script>document.getElementById("count").textContent = "{{text:Front}}".length + " letters";</script>`,
    answerFormat: `<div class="box"><div class="word">{{Front}}</div><hr id="answer">{{Back}}<br><img src="lake.svg"></div>`,
    fields: {
      Front: "entropy",
      Sound: "[sound:rise.wav]",
      Clue: "Boltzmann's grave",
      Back: "熵 \\(S = k \\ln W\\)",
    },
  },
  {
    id: "beautified-choice",
    title: "A page of its own, with options below",
    ...beautified,
    questionFormat: `<div class="box"><div class="word">{{Question}}</div></div><div class="choice-options">{{Options}}</div>`,
    answerFormat: choice.answerFormat,
    fields: {
      Question: "Capital of France?",
      Options: "A. Lyon<br>B. Marseille<br>C. Paris",
      Answer: "Paris",
      Explanation: "Since the tenth century.",
    },
  },
  {
    id: "hostile",
    title: "Hostile content, in the app's own view",
    ...basic,
    fields: { Front: Object.values(hostileContent).join("<br>\n"), Back: "Still here" },
  },
  {
    id: "hostile-page",
    title: "Hostile content, as a page of its own",
    ...basic,
    mode: "webview",
    css: '@import "https://evil.example/css"; .card { background: url(https://evil.example/card.png); } </style><script>top.attacked = "css"</script>',
    fields: { Front: frameProbe + Object.values(hostileContent).join("<br>\n"), Back: "Still here" },
  },
];
