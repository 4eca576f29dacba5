import { describe, expect, it } from "vitest";
import { type DeckId, defaultDeckId, type NotetypeId } from "../../../core/db/ids";
import { ankiNotetype, cardTemplate, noteField } from "../../../core/db/notetypes/AnkiNotetype";
import { buildStockNotetypes } from "../../../core/db/setup/buildStockNotetypes";
import { listFromCards, listFromRawResult } from "./AiCardDraft";
import { draftNote } from "./draftNote";

const words = ankiNotetype({
  id: 77 as NotetypeId,
  name: "Words",
  flds: ["Word", "Meaning", "Example"].map((name, ord) => noteField({ name, ord })),
  tmpls: [cardTemplate({ name: "1", ord: 0, qfmt: "{{Word}}", afmt: "{{Meaning}}" })],
});
const notetypes = [words, ...buildStockNotetypes()];
const context = { notetypes, now: 1 };
const deck = { id: defaultDeckId as DeckId, name: "Default" };

const createNote = (card: object) => {
  const [draft] = listFromCards([card], context);
  const { notetype, fields, problem } = draftNote(draft!, { notetypes, deck });
  return { notetype: notetype.name, fields, problem: problem?.text.en };
};

it.each<[string, object, string, string[]]>([
  ["question and answer", { kind: "basic", front: "a", back: "b" }, "基础问答", ["a", "b"]],
  ["an unknown kind", { kind: "essay", front: "a", back: 7 }, "基础问答", ["a", "7"]],
  ["typed", { kind: "basic_typing", front: "a", back: "b" }, "打字输入", ["a", "b"]],
  ["reversed", { kind: "basic_reversed", front: "a", back: "b" }, "正反双向", ["a", "b"]],
  [
    "reversed on demand",
    { kind: "basic_optional_reversed", front: "a", back: "b", add_reverse: false },
    "可选双向",
    ["a", "b", ""],
  ],
  [
    "brackets that become blanks",
    { kind: "Cloze", text: "水的化学式是【H2O】(一种分子)" },
    "文字遮罩",
    ["水的化学式是{{c1::H2O}}{{c2::一种分子}}", ""],
  ],
  [
    "existing blanks, which are renumbered",
    { kind: "cloze_typing", text: "{{c3::f(x)}} and (y)", extra: "e" },
    "打字比对",
    ["{{c1::f(x)}} and (y)", "e"],
  ],
  [
    "options without letters",
    { kind: "choice", question: "q", options: ["one", "two"], answer: "two" },
    "选择题",
    ["q", "A. one<br>\nB. two", "B", ""],
  ],
  [
    "options with letters",
    { kind: "choice", question: "q", options: "A. one\nB. two", answer: "A, B", explanation: "e" },
    "选择题",
    ["q", "A. one<br>B. two", "A,B", "e"],
  ],
  [
    "the learner's own note type",
    { type: "custom", notetype_name: " words", fields: { word: "aller", Meaning: "to go", Gender: "f" } },
    "Words",
    ["aller", "to go<br>f", ""],
  ],
  [
    "a missing note type",
    { type: "custom", notetype_name: "Verbs", fields: { Word: "aller", Meaning: "to go", Past: "allé" } },
    "基础问答",
    ["aller", "to go<br>allé"],
  ],
])("makes a note of %s", (_, card, notetype, fields) => {
  expect(createNote(card)).toEqual({ notetype, fields, problem: undefined });
});

it("reports incomplete cards", () => {
  expect(createNote({ kind: "basic", back: "b" }).problem).toBeTruthy();
  expect(createNote({ type: "custom", notetype_name: "?", fields: {} }).problem).toBeTruthy();
  expect(createNote({ kind: "choice", question: "q", options: ["one", "two"] }).problem).toBeTruthy();
});

it.each([
  ["if a<b and b>c: R&D", "if a&lt;b and b>c: R&amp;D"],
  ["<b class='x'>a</b> &lt; <img src=x onerror=alert(1)>", "<b>a</b> &lt; &lt;img src=x onerror=alert(1)>"],
  ["one\n<ul>\n<li>two</li>\n</ul>", "one<ul><li>two</li></ul>"],
  ["**Paris** and `a<b`", "<b>Paris</b> and <code>a&lt;b</code>"],
  [
    "so:\n```ts\nif (a<b)\n  c();\n```",
    'so:<pre><code class="language-ts">if (a&lt;b)\n&nbsp; c();</code></pre>',
  ],
])("converts %j to HTML without losing text", (front, html) => {
  expect(createNote({ front, back: "b" }).fields[0]).toBe(html);
});

describe("an answer that is not a plain JSON list", () => {
  const choice = (question: string) =>
    JSON.stringify({ kind: "choice", question, options: ["one", "two"], answer: "A" });
  const readFronts = (raw: string) => listFromRawResult(raw, context).map(({ fields }) => fields[0]?.text);

  it.each<[string, string, string[]]>([
    ["cut off in the third card", `[${choice("1")}, ${choice("2")}, ${choice("3").slice(0, -9)}`, ["1", "2"]],
    [
      "in a code fence, with code inside",
      `Here:\n\`\`\`json\n[${JSON.stringify({ front: "```js\n{a}\n```" })}]\n\`\`\``,
      ['<pre><code class="language-js">{a}</code></pre>'],
    ],
    ["in an object", `{"cards": [${choice("1")}]}`, ["1"]],
    ["in an object that is cut off", `{"cards": [${choice('a "{"')}, {"kind": "basic", "fro`, ['a "{"']],
    ["no cards", 'I can\'t. {"error": 1} {x}', []],
  ])("is parsed: %s", (_, raw, found) => {
    expect(readFronts(raw)).toEqual(found);
  });
});
