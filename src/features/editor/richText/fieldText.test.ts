import { EditorState } from "prosemirror-state";
import { describe, expect, it } from "vitest";
import { readField } from "./readField";
import { writeField } from "./writeField";

/** Fields as in real decks. Each contains "word" once. */
const fields = [
  "word",
  " word \n",
  "one<br>\ntwo word<br/><br />three",
  '<b>bold</b> <STRONG>word</STRONG> <i class="blue">italic</i> <em>em</em><u>under</u>',
  "<b><i>both</i></b><i><b>word</b></i>",
  '<span style="color: rgb(255, 0, 0);">red <b>word</b></span> <font color="#00f" size=4>blue</font>',
  "first word<div>second</div><div><br></div><div>third</div>",
  "<ul>\n  <li>one</li>\n  <li>a <b>word</b></li>\n</ul>after",
  '<table border="1"><tbody>\n<tr><td>a</td><td>word</td></tr><tr><td></td><td> </td></tr></tbody></table>',
  '<a href="https://example.com/?a=1&amp;b=2">a word</a> and <code>x &lt; y</code>',
  '<pre><code class="language-js">if (a &lt; b)\n  c();</code></pre>word',
  'word <img src="a.png" width="40" style="float:left"> <img alt="" src=b.png>[sound:a b.mp3]',
  "[anki:tts lang=en_US voices=A,B speed=0.8]two\nlines[/anki:tts]word",
  "\\(x^2\\) \\[y\\] $z$ $$\\frac{1}{2}$$ [latex]a<br>b[/latex] [inline]\\vec{a}[/inline] word for $5",
  "<ruby>漢<rt>kan</rt></ruby>字 word",
  "R&D &amp; R&amp;D &gt; &nbsp;&eacute;\u00a0é a < b &lt;i&gt; word",
  "<blink>old</blink> <o:p></o:p><custom-tag a='>'>word</custom-tag><!-- a note --><b></b>",
  "<b>never closed word",
  "stray</b> word</div><i>",
  "<b>one<i>two</b> word</i>",
  "<b>a<div>block word</div>c</b>",
  '<p>para word</p>\n\n<p style="text-align: center">two</p><hr><h2>head</h2>',
  "<style>.a { color: red }</style><div class=\"a\">word</div><script>let a = '<b>';</script>",
];

const blanks = [
  "{{c1::Paris::city}} is a word of {{c2::France}}",
  "{{c1,2::both}} {{c3::a <b>word</b>}}",
  "<b>{{c1::x word</b>}} after",
  "{{c1::outer {{c2::inner}} word}}",
  "<ul><li>{{c1::one</li><li>word}}</li></ul>",
  "{{c1::<div>a</div><div>word</div>}}",
  "{{c1::\\(\\frac{a}{b}\\)}} \\({{c2::x}} + y\\) word {{c3::}}",
  "{{c1::两}}{{c2::个}} word",
  "{{c1::std::set{1}}} {{c2::std:&#58;map}} word",
  "{ {{c1::a } b}} {{c2::x&#125;}} word",
];

const cases = [
  ...fields.map((text) => [text, false] as const),
  ...blanks.map((text) => [text, true] as const),
];

describe("a stored field", () => {
  it.each(cases)("is written back unchanged: %s", (text, hasBlanks) => {
    expect(writeField(readField(text, { hasBlanks }))).toBe(text);
  });

  it("is read in little time, however deeply its markup is nested", () => {
    const text = `${"<b>".repeat(10_000)}word`;
    const begun = process.cpuUsage();
    expect(writeField(readField(text))).toBe(text);
    expect(process.cpuUsage(begun).user / 1000).toBeLessThan(1500);
  });

  it.each(cases)("only changes where it was edited: %s", (text, hasBlanks) => {
    const doc = readField(text, { hasBlanks });
    doc.check();
    let place = 0;
    doc.descendants((node, position) => {
      const index = node.text?.indexOf("word") ?? -1;
      if (index >= 0) place = position + index;
    });
    const state = EditorState.create({ doc });
    const edited = state.apply(state.tr.insertText("ten", place + 2, place + 4)).doc;
    expect(writeField(edited)).toBe(text.replace("word", "woten"));
  });
});
