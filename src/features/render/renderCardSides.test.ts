import { describe, expect, it } from "vitest";
import type { ContentToken } from "./contentTokens";
import { type CardToRender, renderCardSides } from "./renderCardSides";

type Fields = Record<string, string>;
interface Templates {
  front?: string;
  back?: string;
}

function render(fields: Fields, { front, back }: Templates = {}, more: Partial<CardToRender> = {}) {
  return renderCardSides({
    questionFormat: front ?? "{{Front}}",
    answerFormat: back ?? '{{FrontSide}}\n<hr id="answer">\n{{Back}}',
    cardOrdinal: 0,
    fieldValues: new Map(Object.entries(fields)),
    ...more,
  });
}

const textOf = (tokens: readonly ContentToken[] = []) =>
  tokens.map((token) => ("text" in token ? token.text : "source" in token ? token.source : "")).join("");

function only<Kind extends ContentToken["kind"]>(tokens: readonly ContentToken[], kind: Kind) {
  const found = tokens.filter((token) => token.kind === kind);
  expect(found).toHaveLength(1);
  return found[0] as Extract<ContentToken, { kind: Kind }>;
}

describe("a card with question and answer", () => {
  const sections = (fields: Fields, templates?: Templates) => {
    const { questionTokens, answerTokens } = render(fields, templates);
    const answer = only(answerTokens, "qa");
    expect(only(questionTokens, "qa").answerTokens).toEqual([]);
    return [textOf(answer.questionTokens).trim(), textOf(answer.answerTokens).trim()];
  };

  it.each<[string, Fields, Templates | undefined, string[]]>([
    ["at the line", { Front: "sun", Back: "太阳" }, undefined, ["sun", "太阳"]],
    [
      "at the answer's own line when the question has one too",
      { Front: "a<hr>b", Back: "c" },
      undefined,
      ["a<hr>b", "c"],
    ],
    [
      "within the box that stands around both",
      { Front: "sun", Back: "太阳" },
      { back: '<div class="all"><div>{{FrontSide}}</div><hr>{{Back}}</div>' },
      ['<div class="all"><div>sun</div>', '<div class="all">太阳</div>'],
    ],
    [
      "behind the repeated question when there is no line",
      { Front: "sun", Back: "太阳", Example: "The sun rises." },
      { front: "\n{{Front}}", back: "\n\n{{FrontSide}}<p>{{Back}}</p><p>{{Example}}</p>" },
      ["sun", "<p>太阳</p><p>The sun rises.</p>"],
    ],
    [
      "nowhere when the answer stands alone",
      { Front: "sun", Back: "太阳", Reading: "tàiyáng" },
      { back: "{{Reading}} {{Back}}" },
      ["", "tàiyáng 太阳"],
    ],
    [
      "nowhere when the answer only begins like the question",
      { Front: "sun", Back: "sunny day" },
      { back: "{{Back}}" },
      ["", "sunny day"],
    ],
    [
      "and gets the answer field if the template shows no answer",
      { Front: "sun", Back: "太阳" },
      { back: "{{FrontSide}}" },
      ["sun", "太阳"],
    ],
  ])("is split %s", (_, fields, templates, parts) => {
    expect(sections(fields, templates)).toEqual(parts);
  });

  it("keeps lettered headings of an answer as text", () => {
    const { answerTokens } = render({
      Front: "DNA and RNA?",
      Answer: "",
      Back: "A. DNA has two strands<br>B. RNA has one",
    });
    expect(textOf(only(answerTokens, "qa").answerTokens)).toContain(
      "A. DNA has two strands<br>B. RNA has one",
    );
  });

  it("marks the sounds that the front has played already", () => {
    const { answerTokens, questionTokens } = render(
      { Front: "sun [sound:sun.mp3]", Back: "太阳 [sound:太阳.mp3]" },
      {
        front: "{{Front}}{{tts en_US:Front}}",
        back: "{{FrontSide}}<hr id=answer>{{Back}}{{tts zh_CN:Back}}",
      },
    );
    const front = only(questionTokens, "qa").questionTokens;
    expect(front.filter((token) => token.kind === "tts")).toMatchObject([
      { text: "sun", questionSide: true },
    ]);
    const { questionTokens: repeated, answerTokens: added } = only(answerTokens, "qa");
    const sounds = [...repeated, ...added].filter((token) => token.kind === "audio" || token.kind === "tts");
    expect(sounds).toMatchObject([
      { fileName: "sun.mp3", isFromFrontSide: true },
      { lang: "en_US", questionSide: true },
      { fileName: "太阳.mp3", isFromFrontSide: false },
      { lang: "zh_CN", questionSide: false },
    ]);
  });
});

describe("a card with a typed answer", () => {
  const fields = { Front: "Capital of France?", Back: "<b>Paris</b>" };
  const front = "{{Front}}\n{{type:Back}}";

  it("replaces the input field with the comparison if the back repeats the question", () => {
    const { questionHtml, answerHtml } = render(fields, { front }, { typedAnswer: "Parisx" });
    expect(questionHtml).toContain("<input");
    expect(answerHtml).not.toContain("<input");
    expect(answerHtml).toContain('<span class="typeGood">Paris</span><span class="typeBad">x</span>');
  });

  it("has one comparison if the back repeats the question and compares too", () => {
    const back = "{{FrontSide}}<hr id=answer>{{type:Back}}";
    const { answerHtml } = render(fields, { front, back }, { typedAnswer: "Paris" });
    expect(answerHtml.split("typeans")).toHaveLength(2);
    expect(answerHtml).not.toContain("<input");
  });

  it.each(["{{FrontSide}}", "{{type:Past}} {{type:Perfect}}"])(
    "compares each of two fields with its own text on the back %s",
    (back) => {
      const verb = { Past: "went", Perfect: "gone" };
      const typed = { typedAnswer: '{"0":"went","1":"gone"}' };
      const { answerHtml } = render(verb, { front: "{{type:Past}} {{type:Perfect}}", back }, typed);
      expect(answerHtml.match(/<span .*?<\/span>/g)).toEqual([
        '<span class="typeGood">went</span>',
        '<span class="typeGood">gone</span>',
      ]);
    },
  );
});

it("compares the texts of typed blanks after other fields with their own answers", () => {
  const front = "{{type:Word}} {{type:cloze:Text}} {{type:cloze:More}}";
  const fields = { Word: "went", Text: "{{c1::one}} {{c1::two}}", More: "{{c1::three}}" };
  const typedAnswer = JSON.stringify({ 0: "went", 1: "one", 2: "two", 3: "three" });
  for (const back of ["{{FrontSide}}", front])
    expect(
      render(fields, { front, back }, { typedAnswer }).answerHtml.match(/<span class="type.*?<\/span>/g),
    ).toEqual(["went", "one", "two", "three"].map((text) => `<span class="typeGood">${text}</span>`));
});

describe("a choice card", () => {
  const fields = {
    Question: "Capital of France?",
    Options: "A. Rome<br>B. Paris<br>C. \\(x^2\\)",
    Answer: "B",
    Explanation: "Since <i>987</i>.",
  };
  const front =
    '<div class="choice-card"><div class="choice-question">{{Question}}</div><div class="choice-options">{{Options}}</div></div>';
  const back =
    '{{FrontSide}}<hr id="answer"><div class="choice-answer-section"><div class="choice-correct-badge">正确答案：<span class="choice-answer-key">{{Answer}}</span></div><div class="choice-explanation">{{Explanation}}</div></div>';

  it("has its options, with the right one marked", () => {
    const { questionTokens, answerTokens } = render(fields, { front, back });
    for (const tokens of [questionTokens, answerTokens]) {
      const group = only(tokens, "choiceGroup");
      expect(group.options.map(({ label, isCorrect }) => label + (isCorrect ? "!" : ""))).toEqual([
        "A",
        "B!",
        "C",
      ]);
      expect(group.options[2]!.tokens).toMatchObject([{ kind: "math", latex: "x^2" }]);
      expect(group.answer).toBe("B");
      expect(textOf(tokens)).toContain("Capital of France?");
      expect(textOf(tokens)).not.toMatch(/Since|Rome|正确答案|<hr/);
    }
    expect(only(questionTokens, "choiceGroup").exp).toEqual([]);
    expect(textOf(only(answerTokens, "choiceGroup").exp)).toBe("Since <i>987</i>.");
  });

  it.each(["Answer 1", "答案A", "Wrong answer", "答案解析"])(
    "does not read the field %s as the answer",
    (name) => {
      const { questionTokens } = render(
        { Question: "Capital?", [name]: "Rome", Other: "Paris", "Correct answer": "B" },
        { front: `{{Question}}<br>A. {{${name}}}<br>B. {{Other}}` },
      );
      expect(only(questionTokens, "choiceGroup").options.map(({ isCorrect }) => isCorrect)).toEqual([
        false,
        true,
      ]);
    },
  );

  it("does not repeat an answer that the template shows", () => {
    const { answerTokens } = render(fields, { front, back: "{{FrontSide}}<hr>{{Answer}}: {{Explanation}}" });
    expect(only(answerTokens, "choiceGroup")).toMatchObject({ answer: undefined, exp: [] });
    expect(textOf(answerTokens)).toContain("B: Since <i>987</i>.");
  });

  it("keeps the options as text if only their formatting marks the right one", () => {
    const Front = "Capital of France?<br>A. Rome<br>B. Paris<br>C. Bonn";
    const Back = Front.replace("B. Paris", '<span style="color:green">B. Paris</span>');
    const { questionTokens, answerTokens } = render({ Front, Back }, { back: "{{Back}}" });
    only(questionTokens, "choiceGroup");
    expect(textOf(only(answerTokens, "qa").answerTokens)).toBe(Back);
  });
});

describe("a cloze card", () => {
  const templates = { front: "{{cloze:Text}}", back: '{{cloze:Text}}\n<hr id="answer">\n{{Back Extra}}' };
  const Text = "{{c1::Paris::city}} <img src=map.png> is in {{c2::France}}, {{c1::\\(x^2\\)}}";

  it("is one token with its blanks, pictures and formulas", () => {
    const { questionTokens, answerTokens } = render({ Text }, templates);
    const group = only(questionTokens, "clozeGroup");
    expect(group.blanks).toEqual([
      { ords: [1], ans: "Paris", hint: "city", active: true },
      { ords: [2], ans: "France", hint: "[...]", active: false },
      { ords: [1], ans: "\\(x^2\\)", hint: "[...]", active: true },
    ]);
    expect(group.tokens.map((token) => token.kind)).toEqual(["text", "image", "text"]);
    expect(only(answerTokens, "clozeGroup").tokens.map((token) => token.kind)).toEqual([
      "text",
      "image",
      "text",
      "math",
      "text",
    ]);
  });

  it.each([
    ["{{cloze:Text}}<hr>{{Back Extra}}", "from the template"],
    ["{{cloze:Text}}<br>\n<div>{{Back Extra}}</div>", "from a template without a line"],
    ["{{cloze:Text}}", "from the note"],
  ])("shows the extra field once if it comes %s", (back) => {
    const { answerTokens } = render({ Text, "Back Extra": "<b>On the Seine</b>" }, { ...templates, back });
    const extra = only(answerTokens, "clozeExtra");
    expect(extra.html.split("On the Seine")).toHaveLength(2);
    expect(textOf(answerTokens)).not.toContain("Seine");
  });

  it("separates the comparisons from the text with the right answers", () => {
    const typed = { ...templates, front: "{{type:cloze:Text}}" };
    const fields = { Text: "{{c1::one}} and {{c1::a &lt; b}}" };
    const { questionTokens, answerTokens } = render(fields, typed, {
      typedAnswer: '{"0":"one","1":"a > b"}',
    });
    expect(only(questionTokens, "clozeGroup").hasTypeAnswer).toBe(true);
    expect(only(answerTokens, "clozeGroup")).toMatchObject({
      html: '<span class="cloze" data-ordinal="1">one</span> and <span class="cloze" data-ordinal="1">a &lt; b</span>\n',
      blanks: [{ ans: "one" }, { ans: "a < b" }],
    });
    const { comparisons } = only(answerTokens, "typeAnswerResult");
    expect(comparisons[0]).toBe('<span class="typeGood">one</span>');
    expect(comparisons[1]).toContain('<span class="typeBad">&gt;</span>');
  });
});

it("keeps the pictures, sounds and texts around an image mask", () => {
  const fields = {
    Image: '<img src="heart.png">',
    Occlusions: "{{c1::image-occlusion:rect:left=0.1}}\n{{c2::image-occlusion:ellipse}}",
    Extra: 'more <img src="more.png">[sound:a.mp3]',
  };
  const front = "{{Image}}{{cloze:Occlusions}}";
  const { answerTokens } = render(fields, { front, back: `${front}<hr>{{Extra}}` });
  expect(answerTokens).toMatchObject([
    { kind: "occlusion", src: "heart.png", shapes: [{ ordinal: 1 }, { ordinal: 2, kind: "ellipse" }] },
    { kind: "text" },
    { kind: "image", src: "more.png" },
    { kind: "audio", fileName: "a.mp3" },
  ]);
});

it.each<[string, Fields, boolean]>([
  ["a dialogue", { Front: "A: Where is the station?<br>B: Over there.", Back: "在那边" }, false],
  ["a dialogue below a caption", { Front: "Asking the way<br>A: Where to?<br>B: Home.", Back: "" }, false],
  ["initials", { Front: "A. Lincoln<br>B. Franklin", Back: "Two Americans" }, false],
  ["options below a question", { Front: "Capital?<br>A. Rome<br>B. Paris", Back: "It is Paris" }, true],
  ["options with a known answer", { Front: "A: Rome<br>B: Paris", Back: "B" }, true],
  ["three options", { Front: "A: Rome<br>B: Paris<br>C: Bonn", Back: "" }, true],
])("recognizes %s", (_, fields, isChoice) => {
  expect(render(fields).questionTokens.some((token) => token.kind === "choiceGroup")).toBe(isChoice);
});

it("shows nothing for an empty side", () => {
  expect(render({}, { front: "", back: "" })).toEqual({
    questionHtml: "",
    answerHtml: "",
    questionTokens: [],
    answerTokens: [],
  });
});

it.each([
  "<",
  "<hr ",
  "<div ",
  "<b> ",
  "A. x<br>",
  "{{c1::",
  "{{c1::x}}",
  "{{c1::image-occlusion:",
  "\\(",
  "[sound:",
  "[anki:tts lang=a]",
  "<!--",
  '<input type="text" id="typeans" ',
])("is not blocked by a field full of %s", (attack) => {
  const text = attack.repeat(100_000 / attack.length);
  // CPU time, because other programs on the machine do not count.
  const start = process.cpuUsage();
  render({ Front: `${text}A. one<br>B. two`, Back: text, Answer: text }, { front: "{{cloze:Front}}" });
  // This takes about 0.1 s. With quadratic searches, it would take 20 s.
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(2000);
});
