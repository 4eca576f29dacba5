import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

/** What a request to a model is for. */
export type Task = "answer" | "cards" | "prompts" | "look";

interface Habit {
  readonly task: Task;
  /** What is special about the answer. */
  readonly habit: string;
  readonly answer: string;
  /** What the learner gets: the answer on the screen, or the fields of the cards. */
  readonly result: string;
  readonly isCutOff?: boolean;
}

const fence = "```";
const raw = String.raw;

/** Answers in the style of real models to the app's requests, and what the learner gets. */
export const modelHabits: readonly Habit[] = [
  {
    task: "answer",
    habit: "a <think> block before the answer",
    answer: `<think>
用户想知道光合作用。先想想：A. 叶绿素 B. 线粒体……答案：B？不对。
</think>

**光合作用**就是植物用光把二氧化碳和水变成糖。`,
    result: "光合作用就是植物用光把二氧化碳和水变成糖。",
  },
  {
    task: "answer",
    habit: "a <think> block without its start tag",
    answer: `Okay, the user is studying a flash card about osmosis. I should keep it short.
Maybe a quiz? No, they want an explanation.
</think>

Osmosis is water moving through a membrane to where more is dissolved.`,
    result: "Osmosis is water moving through a membrane to where more is dissolved.",
  },
  {
    task: "answer",
    habit: "the whole answer in a Markdown code block",
    answer: `${fence}markdown
## Osmosis

Water moves to where **more** is dissolved.

- Think of a raisin in water.
${fence}`,
    result: `Osmosis
Water moves to where more is dissolved.
- Think of a raisin in water.`,
  },
  {
    task: "answer",
    habit: "bold text in Chinese that ends in a quotation mark or a bracket",
    answer: "**“光合作用”**是植物的呼吸吗？不是。**叶绿体（chloroplast）**里有**叶绿素**，它吸收光。",
    result: "“光合作用” 是植物的呼吸吗？不是。叶绿体（chloroplast） 里有叶绿素，它吸收光。",
  },
  {
    task: "answer",
    habit: "headings without a space, • as bullets, and single line breaks",
    answer: `##记忆方法
• 先看词根 photo-（光）
• 再看 synthesis（合成）
连起来就是“用光合成”。`,
    result: `记忆方法
• 先看词根 photo-（光）
• 再看 synthesis（合成）
连起来就是“用光合成”。`,
  },
  {
    task: "answer",
    habit: "tables with <br> and <sub>",
    answer: `| 物质 | 来源 |
|---|---|
| CO<sub>2</sub> | 空气<br>呼吸 |
| H<sub>2</sub>O | 根 |`,
    result: `物质 | 来源
CO2 | 空气
呼吸
H2O | 根`,
  },
  {
    task: "answer",
    habit: "formulas with | in a table, and a footnote",
    answer: raw`| 名称 | 公式 |
|---|---|
| 条件概率 | $P(A|B)=\frac{P(AB)}{P(B)}$ |
| 绝对值 | \(|x| \ge 0\)[^1] |

[^1]: 即到原点的距离。`,
    result: raw`名称 | 公式
条件概率 | P(A\vert B)=\frac{P(AB)}{P(B)}
绝对值 | \vert x\vert  \ge 0[^1]
[^1]: 即到原点的距离。`,
  },
  {
    task: "answer",
    habit: "formulas in \\( \\) and \\[ \\], and prices in dollars",
    answer: raw`The force is \(F = ma\), so a \$5 apple (or one for $3) falls with
\[ F = 0.1\,\text{kg} \times 9.8 \]`,
    result: raw`The force is F = ma, so a $5 apple (or one for $3) falls with
F = 0.1\,\text{kg} \times 9.8`,
  },
  {
    task: "answer",
    habit: "code that is cut off by the length limit",
    answer: `Use a loop:

${fence}python
for leaf in leaves:
    print(le`,
    result: `Use a loop:
for leaf in leaves:
    print(le…
This answer was too long and was cut off here.`,
    isCutOff: true,
  },
  {
    task: "answer",
    habit: "one character that repeats until the length limit",
    answer: `Sure:\n\n${">".repeat(3000)}`,
    result: `Sure:\n${">".repeat(3000)}`,
  },
  {
    task: "answer",
    habit: "a quiz with bold letters, empty lines between the options, and an explanation for each",
    answer: `**题目：** 光合作用发生在哪里？

**A.** 线粒体

**B.** 细胞核

**C.** 叶绿体

**D.** 液泡

**答案：C**

**解析：**
- A. 线粒体负责呼吸作用，错误。
- C. 叶绿体含有叶绿素，正确。`,
    result: `题目： 光合作用发生在哪里？
[ ] A 线粒体
[ ] B 细胞核
[x] C 叶绿体
[ ] D 液泡
(later: 解析： - A. 线粒体负责呼吸作用，错误。 - C. 叶绿体含有叶绿素，正确。)`,
  },
  {
    task: "answer",
    habit: "a quiz with letters in brackets, and its answer in <details>",
    answer: `Which part of the plant takes up water?

(A) The leaf
(B) The flower
(C) The stem
(D) The root

<details>
<summary>Click to see the answer</summary>

**Answer: (D) The root.** Its hairs reach into the soil.

</details>`,
    result: `Which part of the plant takes up water?
[ ] A The leaf
[ ] B The flower
[ ] C The stem
[x] D The root
(later: Answer: (D) The root. Its hairs reach into the soil.)`,
  },
  {
    task: "answer",
    habit: "a quiz with all options in one line, and a blank in brackets",
    answer: `水在标准大气压下的沸点是（  ）。
A. 50℃  B. 80℃  C. 90℃  D. 100℃
【答案】D`,
    result: `水在标准大气压下的沸点是（  ）。
[ ] A 50℃
[ ] B 80℃
[ ] C 90℃
[x] D 100℃`,
  },
  {
    task: "answer",
    habit: "a quiz with names whose initials look like the letters of options",
    answer: `Who built the first lithium-ion battery with a cobalt cathode?

A. John B. Goodenough
B. B. F. Skinner
C. A. Einstein

Answer: A`,
    result: `Who built the first lithium-ion battery with a cobalt cathode?
[x] A John B. Goodenough
[ ] B B. F. Skinner
[ ] C A. Einstein`,
  },
  {
    task: "answer",
    habit: "a quiz with options side by side, and the correct one again below them",
    answer: `下列哪个数是质数？
A. 4  B. 5  C. 6

**B. 5**
它只能被 1 和 5 整除。`,
    result: `下列哪个数是质数？
[ ] A 4
[ ] B 5
[ ] C 6
B. 5
它只能被 1 和 5 整除。`,
  },
  {
    task: "answer",
    habit: "a quiz with its answer below a heading, after a remark to the reader",
    answer: `### Quick check

The past tense of “go” is:

- A) goed
- B) went
- C) gone

Take a moment before you read on! 🤔

---

### ✅ Answer

**B) went**

“Gone” needs a form of “have”.`,
    result: `Quick check
The past tense of “go” is:
[ ] A goed
[x] B went
[ ] C gone
(later: ✅ Answer B) went “Gone” needs a form of “have”.)`,
  },
  {
    task: "answer",
    habit: "a quiz whose explanation ends in the answer",
    answer: `下列哪个词的意思是“放弃”？
A、give in
B、give up
C、give off
D、give out

解析：give up 后接动名词，表示放弃做某事，故选B。`,
    result: `下列哪个词的意思是“放弃”？
[ ] A give in
[x] B give up
[ ] C give off
[ ] D give out
(later: 解析：give up 后接动名词，表示放弃做某事，故选B。)`,
  },
  {
    task: "answer",
    habit: "a quiz with the explanation before the answer, and code in an option",
    answer: `A bucket of a small table gets its 8th node. What happens?

A. It becomes a tree
B. An ${"`"}Exception${"`"} is thrown
C. The table is resized

**Why:**
- A needs 64 buckets.
- B would help nobody.
- With 32 buckets, more room is cheaper.

Answer: C`,
    result: `A bucket of a small table gets its 8th node. What happens?
[ ] A It becomes a tree
[ ] B An Exception is thrown
[x] C The table is resized
(later: Why: - A needs 64 buckets. - B would help nobody. - With 32 buckets, more room is cheaper.)`,
  },
  {
    task: "answer",
    habit: "two questions with both answers in the last line",
    answer: `**Question 1** Which is a root?
A. Carrot
B. Apple

**Question 2** Which is a fruit?
A. Carrot
B. Apple

Answer: A (Question 1), B (Question 2)`,
    result: `Question 1 Which is a root?
[x] A Carrot
[ ] B Apple
Question 2 Which is a fruit?
[ ] A Carrot
[x] B Apple
(later: Answer: A (Question 1), B (Question 2))`,
  },
  {
    task: "answer",
    habit: "a quiz that explains all options before the answer",
    answer: `下列哪个是 Python 的不可变类型？

A. list
B. tuple
C. dict

**选项解析：**
- A. 很多人以为答案是A，其实 list 可以修改。
- B. tuple 不可修改。
- C. dict 可以修改。

**正确答案：B**`,
    result: `下列哪个是 Python 的不可变类型？
[ ] A list
[x] B tuple
[ ] C dict
(later: 选项解析： - A. 很多人以为答案是A，其实 list 可以修改。 - B. tuple 不可修改。 - C. dict 可以修改。)`,
  },
  {
    task: "answer",
    habit: "questions about a dialogue, one of them with two answers, and all answers at the end",
    answer: `A: Are you coming tonight?
B: I'd love to, but I have to work, and my car is broken.

**1. What does B mean?**
A. B is coming.
B. B is not coming.

**2. Why? (Choose two.)**
A. B has to work.
B. B hates parties.
C. B has no car.

1. Answer: B. “I'd love to, but …” is a polite no.
2. Answer: A, C`,
    result: `A: Are you coming tonight?
B: I'd love to, but I have to work, and my car is broken.
1. What does B mean?
[ ] A B is coming.
[x] B B is not coming.
2. Why? (Choose two.)
[x] A B has to work.
[ ] B B hates parties.
[x] C B has no car.
(later: - Answer: B. “I'd love to, but …” is a polite no. - Answer: A, C)`,
  },
  {
    task: "answer",
    habit: "several questions, and all answers at the end",
    answer: `**1. Which gas do plants take in?**
A. Oxygen
B. Carbon dioxide

**2. Which gas do they give off?**
A. Oxygen
B. Nitrogen

**Answers:** 1. B, 2. A`,
    result: `1. Which gas do plants take in?
[ ] A Oxygen
[x] B Carbon dioxide
2. Which gas do they give off?
[x] A Oxygen
[ ] B Nitrogen
(later: Answers: 1. B, 2. A)`,
  },
  {
    task: "answer",
    habit: "a mnemonic with letters, which is not a quiz",
    answer: `To spot a stroke, think **FAST**:

**F** – Face
**A** – Arms
**S** – Speech
**T** – Time

And in first aid, ABC:

A. Airway
B. Breathing
C. Circulation`,
    result: `To spot a stroke, think FAST:
F – Face
A – Arms
S – Speech
T – Time
And in first aid, ABC:
A. Airway
B. Breathing
C. Circulation`,
  },
  {
    task: "answer",
    habit: "a dialogue, which is not a quiz",
    answer: `在餐厅里可以这样说，你也试试？
A: Could I have the bill, please?
B: Of course. Cash or card?`,
    result: `在餐厅里可以这样说，你也试试？
A: Could I have the bill, please?
B: Of course. Cash or card?`,
  },
  {
    task: "answer",
    habit: "code that looks like the options of a quiz",
    answer: `What does this file say?

${fence}yaml
a: 1
b: 2
${fence}`,
    result: `What does this file say?
a: 1
b: 2`,
  },
  {
    task: "cards",
    habit: "JSON in a code block, with remarks around it",
    answer: `好的！根据你提供的文本，我制作了以下卡片：

${fence}json
{"cards": [{"kind": "basic", "front": "植物用什么吸收光？", "back": "叶绿素"}]}
${fence}

希望对你有帮助！如果需要更多卡片 {例如填空}，请告诉我。`,
    result: "植物用什么吸收光？ | 叶绿素",
  },
  {
    task: "cards",
    habit: "unescaped quotation marks in a string",
    answer: `{"cards": [
  {"kind": "basic", "front": "What did he call "cargo cult" science?", "back": "Work that has the form, but no "integrity""},
  {"kind": "choice", "question": "“加油”的意思是?", "options": ["A. "Go!"", "B. "Stop!""], "answer": "A", "explanation": ""}
]}`,
    result: `What did he call "cargo cult" science? | Work that has the form, but no "integrity"
“加油”的意思是? | A. "Go!" / B. "Stop!" | A |`,
  },
  {
    task: "cards",
    habit: "raw line breaks in strings, and trailing commas",
    answer: `{
  "cards": [
    {
      "kind": "basic",
      "front": "Name the parts of a flower",
      "back": "- petals
- stamens
- pistil",
    },
  ],
}`,
    result: "Name the parts of a flower | - petals / - stamens / - pistil",
  },
  {
    task: "cards",
    habit: "a draft of the JSON in the <think> block",
    answer: `<think>Maybe {"cards": [{"kind": "basic", "front": "draft", "back": "draft"}]}? Too vague.</think>
{"cards": [{"kind": "basic", "front": "What do roots take up?", "back": "Water"}]}`,
    result: "What do roots take up? | Water",
  },
  {
    task: "cards",
    habit: "a card that is cut off by the length limit",
    answer: `{"cards": [{"kind": "basic", "front": "根的作用？", "back": "吸收水分"}, {"kind": "basic", "front": "茎的作`,
    result: "根的作用？ | 吸收水分",
    isCutOff: true,
  },
  {
    task: "cards",
    habit: "formulas with unescaped backslashes",
    answer: raw`{"cards": [{"kind": "basic", "front": "动能公式？", "back": "\(E_k = \frac{1}{2} m v^2\)，其中 \nu 不是速度"}]}`,
    result: raw`动能公式？ | \(E_k = \frac{1}{2} m v^2\)，其中 \nu 不是速度`,
  },
  {
    task: "cards",
    habit: "Chinese punctuation in place of JSON's",
    answer: "{“cards”：[{“kind”：“basic”，“front”：“什么是“渗透”？”，“back”：“水穿过膜的运动”}]}",
    result: "什么是“渗透”？ | 水穿过膜的运动",
  },
  {
    task: "cards",
    habit: "other property names than requested",
    answer: `[
  {"question": "What is a leaf for?", "answer": "Taking in light"},
  {"Kind": "Basic", "Front": "What is a root for?", "Back": "Taking up water"},
  {"text": "The {{stem}} carries {{water}} up."}
]`,
    result: `What is a leaf for? | Taking in light
What is a root for? | Taking up water
The {{c1::stem}} carries {{c2::water}} up. |`,
  },
  {
    task: "cards",
    habit: "clozes in Chinese brackets",
    answer: raw`{"cards": [{"kind": "cloze", "text": "动能公式 \(E_k = \frac{1}{2} m v^2\) 中，m 是【质量】。"}]}`,
    result: raw`动能公式 \(E_k = \frac{1}{2} m v^2\) 中，m 是{{c1::质量}}。 |`,
  },
  {
    task: "cards",
    habit: "options as an object, and the option's text in the answer",
    answer: `{"cards": [{"kind": "choice", "question": "叶绿体在哪里？", "options": {"A": "根", "B": "叶", "C": "花"}, "answer": "B. 叶", "explanation": "叶片细胞里最多。"}]}`,
    result: "叶绿体在哪里？ | A. 根 / B. 叶 / C. 花 | B | 叶片细胞里最多。",
  },
  {
    task: "cards",
    habit: "options with letters in brackets",
    answer: `{"cards": [{"kind": "choice", "question": "Which have rings?", "options": ["(A) Saturn", "(B) Mars", "(C) Uranus"], "answer": "(A) and (C)"}]}`,
    result: "Which have rings? | A. Saturn / B. Mars / C. Uranus | A,C |",
  },
  {
    task: "cards",
    habit: "options without letters, of which some begin with one",
    answer: `{"cards": [{"kind": "choice", "question": "Who?", "options": ["J. Smith", "A. Einstein", "(C) Disney"], "answer": "J. Smith"}]}`,
    result: "Who? | A. J. Smith / B. A. Einstein / C. (C) Disney | A |",
  },
  {
    task: "cards",
    habit: "options that are not in the order of their letters",
    answer: `{"cards": [{"kind": "choice", "question": "Which has rings?", "options": ["(B) Saturn", "A．Mars"], "answer": "B"}]}`,
    result: "Which has rings? | A. Mars / B. Saturn | B |",
  },
  {
    task: "cards",
    habit: "options of which the last one has no letter",
    answer: `{"cards": [{"kind": "choice", "question": "Which are red?", "options": ["A. Roses", "B. Rubies", "All of the above"], "answer": "All of the above"}]}`,
    result: "Which are red? | A. Roses / B. Rubies / C. All of the above | C |",
  },
  {
    task: "cards",
    habit: "one JSON object per line, one of them invalid",
    answer: `{"kind": "basic", "front": "one", "back": "eins"}
{"kind": "basic", "front": "two", "back": }
{"kind": "basic", "front": "three", "back": "drei"}`,
    result: `one | eins
three | drei`,
  },
  {
    task: "cards",
    habit: "Markdown and HTML in the fields",
    answer: raw`{"cards": [{"kind": "basic", "front": "What does ${"`"}<b>${"`"} do in HTML?", "back": "*v.* It makes text **bold**.<br>Better: ${"`"}<strong>${"`"}"}]}`,
    result:
      "What does <code>&lt;b></code> do in HTML? | <i>v.</i> It makes text <b>bold</b>. / Better: <code>&lt;strong></code>",
  },
  {
    task: "cards",
    habit: "an object as the value of a field",
    answer: `{"cards": [{"kind": "basic", "front": "aller", "back": {"je": "vais", "tu": "vas"}}]}`,
    result: "aller | je: vais / tu: vas",
  },
  {
    task: "cards",
    habit: "an apology instead of cards",
    answer: "很抱歉，这段文字太短，我无法制作卡片。你可以提供更多内容吗？",
    result: "nothing, and it costs nothing",
  },
  {
    task: "prompts",
    habit: "field names in lower case, in single braces, or with a filter",
    answer: `Here are three prompts:
{"suggestions": [
  {"name": "Explain", "prompt_template": "Explain {{ word }} to a child.", "description": "Simple."},
  {"name": "Story", "prompt_template": "Tell a story with {Word} that ends in \\"{{cloze:Meaning}}\\".", "description": "Fun."},
  {"name": "General", "prompt_template": "Tell me something nice.", "description": "Names no field."}
], "reply": ""}`,
    result: `Explain: Explain {{Word}} to a child.
Story: Tell a story with {{Word}} that ends in "{{Meaning}}".`,
  },
  {
    task: "look",
    habit: "unescaped quotation marks around attributes, and a style sheet with line breaks",
    answer: `${fence}json
{
  "qfmt": "<div class="front" id="q">{{Word}}</div>",
  "afmt": "{{FrontSide}}<hr id="answer">{{Meaning}}",
  "css": ".card { color: #123; }
.card .front::before { content: ""; }
.card.nightMode { color: #eee; }",
  "explanation": "Calm colours."
}
${fence}`,
    result: `<div class="front" id="q">{{Word}}</div>
{{FrontSide}}<hr id="answer">{{Meaning}}
.card { color: #123; }
.card .front::before { content: ""; }
.card.nightMode { color: #eee; }
Calm colours.`,
  },
];

const taskMarks: readonly (readonly [string, Task])[] = [
  ['{"cards"', "cards"],
  ['{"suggestions"', "prompts"],
  ['{"qfmt"', "look"],
];

/**
 * Starts a fake AI service that returns these answers, in turn for each kind of request. To get a certain
 * one, put its `habit` in brackets into the last message.
 */
export async function startModel() {
  const turns = new Map<Task, number>();
  const server = createServer(async (request, response) => {
    let body = "";
    for await (const piece of request) body += piece;
    const { messages } = JSON.parse(body) as { messages: { content: string }[] };
    const systemMessage = messages[0]!.content;
    const task = taskMarks.find(([mark]) => systemMessage.includes(mark))?.[1] ?? "answer";
    const requestedHabit = modelHabits.find(({ habit }) => messages.at(-1)!.content.includes(`[${habit}]`));
    const habitsOfTask = modelHabits.filter((habit) => habit.task === task);
    const turn = turns.get(task) ?? 0;
    if (!requestedHabit) turns.set(task, turn + 1);
    const { answer, isCutOff } = requestedHabit ?? habitsOfTask[turn % habitsOfTask.length]!;
    response.writeHead(200, { "Content-Type": "text/event-stream" });
    const sendChoice = (choice: object) =>
      response.write(`data: ${JSON.stringify({ choices: [{ index: 0, ...choice }] })}\n\n`);
    for (const [content] of answer.matchAll(/[\s\S]{1,7}/g)) sendChoice({ delta: { content } });
    sendChoice({ delta: {}, finish_reason: isCutOff ? "length" : "stop" });
    response.end("data: [DONE]\n\n");
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return { url: `http://127.0.0.1:${port}/v1/chat/completions`, stop: () => server.close() };
}
