import { describe, expect, it } from "vitest";
import { renderTemplate, type TemplateRenderContext } from "./renderTemplate";

const fields = new Map([
  ["Front", "Paris"],
  ["Bold", "<b>sun</b> "],
  ["Image", '<img src="map.png">'],
  ["Break", "<br>"],
  ["Blank", "  "],
  ["Text", "{{c1::Paris::city}} is in {{c2::France}}"],
  ["Two", "{{c1::one}} and {{c1::two}}"],
  ["Nested", "{{c1::Canberra was {{c2::founded}} in 1913}}"],
  ["Word", "<b>昨日[きのう]</b>は 雨[あめ]だ[sound:a.mp3]"],
  ["1", "one"],
]);
const render = (template: string, context: Partial<TemplateRenderContext> = {}) =>
  renderTemplate(template, { cardOrdinal: 0, fieldValues: fields, ...context });
const answer = { questionHtml: "the question" };

describe("card templates", () => {
  it.each([
    ["{{Front}}", "Paris"],
    ["{{ Front }}, {{1}}", "Paris, one"],
    ["{{{Front}}}", "Paris"],
    ["{{Front}}}", "Paris"],
    ["{{=<% %>=}}\n<%Front%> {{Front}}", "Paris {{Front}}"],
    ["a<!-- {{Front}} -->b", "a<!-- {{Front}} -->b"],
    ["a<!-- {{Front}}", "a<!-- Paris"],
    ["a{{! a remark }}b", "ab"],
    ["{{#Front}}yes{{/Front}}{{^Front}}no{{/Front}}", "yes"],
    ["{{#Break}}yes{{/Break}}{{^Break}}no{{/Break}}", "no"],
    ["{{#Blank}}yes{{/Blank}}{{^Missing}}no{{/Missing}}", "no"],
    ["{{#Image}}{{Image}}{{/Image}}", '<img src="map.png">'],
    ["{{#Front}}a{{#Bold}}b{{/Bold}}c{{/Front}}", "abc"],
    ["{{text:Bold}}!", "sun !"],
    ["{{text:hint:Bold}}", "Show Boldsun"],
    ["{{hint:Blank}}", ""],
    [
      "{{hint:Bold}}",
      '<a class="hint" href="#">Show Bold</a><div class="hint" style="display:none"><b>sun</b></div>',
    ],
    ["{{kanji:Word}}", "<b>昨日</b>は雨だ[sound:a.mp3]"],
    ["{{kana:Word}}", "<b>きのう</b>はあめだ[sound:a.mp3]"],
    [
      "{{furigana:Word}}",
      "<b><ruby>昨日<rt>きのう</rt></ruby></b>は<ruby>雨<rt>あめ</rt></ruby>だ[sound:a.mp3]",
    ],
    ["{{FrontSide}}", ""],
    ["{{tts:Front}}", "[anki:tts]Paris[/anki:tts]"],
    [
      "{{tts en_US voices=Apple_Samantha speed=1.0:Bold}}",
      '[anki:tts lang="en_US" voices="Apple_Samantha" speed="1.0"]<b>sun</b>[/anki:tts]',
    ],
  ])("renders %s", (template, html) => {
    expect(render(template)).toBe(html);
  });

  it.each([
    ["{{#Front}}x", "{{#Front}}x"],
    ["{{^Front}}{{#Bold}}x", "{{^Front}}{{#Bold}}x"],
    ["{{#Front}}x{{/Bold}}y", "{{#Front}}x{{/Bold}}y"],
    ["{{/Front}}", "{{/Front}}"],
    ["{{#Front}}a{{Front", "{{#Front}}a{{Front"],
    ["{{Missing}}", ""],
    ["{{}}", ""],
    ["{{= =}}x", "x"],
    ["{{shout:Front}}", "Paris"],
  ])("never fails on %s", (template, html) => {
    expect(render(template)).toBe(html);
  });

  it("survives a template with 50,000 nested sections", () => {
    expect(render("{{#Front}}".repeat(50_000) + "{{/Front}}".repeat(50_000))).toContain("{{/Front}}");
  });

  it("renders {{FrontSide}} only on the answer side", () => {
    expect(render("{{FrontSide}}<hr>{{text:FrontSide}}", answer)).toBe("the question<hr>the question");
  });
});

describe("cloze fields", () => {
  it("hide the card's own blank and show the others", () => {
    expect(render("{{cloze:Text}}")).toBe(
      '<span class="cloze" data-cloze="Paris" data-hint="city" data-ordinal="1">city</span> is in <span class="cloze-inactive" data-ordinal="2">France</span>',
    );
    expect(render("{{cloze:Text}}", answer)).toBe(
      '<span class="cloze" data-ordinal="1">Paris</span> is in <span class="cloze-inactive" data-ordinal="2">France</span>',
    );
    expect(render("{{cloze:Text}}", { cardOrdinal: 2 })).toBe("");
    expect(render("{{cloze:Front}}")).toBe("Paris");
  });

  it("support nested blanks, which have cards of their own", () => {
    expect(render("{{cloze:Nested}}")).toBe(
      '<span class="cloze" data-cloze="Canberra was founded in 1913" data-hint="[...]" data-ordinal="1">[...]</span>',
    );
    expect(render("{{cloze:Nested}}", { cardOrdinal: 1 })).toBe(
      '<span class="cloze-inactive" data-ordinal="1">Canberra was <span class="cloze" data-cloze="founded" data-hint="[...]" data-ordinal="2">[...]</span> in 1913</span>',
    );
    expect(render("{{text:cloze:Nested}}", { ...answer, cardOrdinal: 1 })).toBe(
      "Canberra was founded in 1913",
    );
  });

  it("are spoken without the answer on the question side", () => {
    expect(render("{{tts en_US:cloze-only:Two}}")).toBe('[anki:tts lang="en_US"][...], [...][/anki:tts]');
    expect(render("{{tts en_US:cloze-only:Two}}", answer)).toBe('[anki:tts lang="en_US"]one, two[/anki:tts]');
  });

  it("are shown once if the template has them with and without input fields", () => {
    const typed = render("{{type:cloze:Text}}");
    expect(render("{{cloze:Text}} {{type:cloze:Text}}")).toBe(` ${typed}`);
    expect(render("{{cloze:Two}}{{type:cloze:Text}}")).toBe(render("{{cloze:Two}}") + typed);
  });

  it("have an input field for each blank, and compare each with its own answer", () => {
    expect(render("{{type:cloze:Two}}").match(/<input[^>]*>/g)).toEqual([
      '<input type="text" class="cloze-typeans" id="typeans" data-ordinal="1" data-cloze="one" data-hint="" data-blank-index="0" />',
      '<input type="text" class="cloze-typeans" id="typeans" data-ordinal="1" data-cloze="two" data-hint="" data-blank-index="1" />',
    ]);
    const typedAnswer = JSON.stringify({ 0: "one", 1: 'a "tow"' });
    const compared = render("{{type:cloze:Two}}", { ...answer, typedAnswer });
    expect(compared).toContain(
      'data-blank-index="0"><code id=typeans><span class="typeGood">one</span></code>',
    );
    expect(compared).toContain('data-blank-index="1"><code id=typeans><span class="typeBad">a &quot;</span>');
    const braces = { ...answer, typedAnswer: "{}" };
    expect(render("{{type:cloze:Text}}", braces)).toContain('<span class="typeBad">{}</span>');
  });
});

describe("typed answers", () => {
  const compare = (expected: string, typedAnswer: string) =>
    renderTemplate("{{type:Back}}", {
      cardOrdinal: 0,
      fieldValues: new Map([["Back", expected]]),
      questionHtml: "",
      typedAnswer,
    })
      .replace(/<span class="type(\w)\w+">([^<]*)<\/span>/g, "$1($2)")
      .replace("<br><span id=typearrow>&darr;</span><br>", " / ")
      .replace(/<\/?code[^>]*>/g, "");

  it.each([
    ["Paris", "", "Paris"],
    ["<b>Paris</b><br>[sound:p.mp3]", "Paris", "G(Paris)"],
    ["x &lt; y", "x < y", "G(x &lt; y)"],
    ["a", "<img src=x onerror=alert(1)>", "B(&lt;img src=x onerror=)G(a)B(lert(1)&gt;) / G(a)"],
    ["abd", "abc", "G(ab)B(c) / G(ab)M(d)"],
    ["abc", "ac", "G(a)M(-)G(c) / G(a)M(b)G(c)"],
    ["New<br>York", "New York", "G(New York)"],
    ["ab", "xab", "B(x)G(ab) / G(ab)"],
    ["abc", "xyz", "B(xyz) / M(abc)"],
    ["日本語", "日本", "G(日本)M(-) / G(日本)M(語)"],
    ["👍🏽", "👍", "G(👍)M(-) / G(👍)M(🏽)"],
  ])("compares %j with the typed %j", (expected, typed, shown) => {
    expect(compare(expected, typed)).toBe(shown);
  });
});
