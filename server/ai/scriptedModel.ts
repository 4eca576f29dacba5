import { setTimeout as wait } from "node:timers/promises";
import { extractJsonObjects } from "../../src/core/text/extractJsonObjects";
import { isJsonMap, type JsonMap } from "../../src/core/text/JsonCodec";
import { textMark } from "./cards";
import type { Message } from "./modelService";

/**
 * A simulated model with scripted answers, to try the app without a real one. It has the same API as services
 * at `/v1/chat/completions`. A word in square brackets, anywhere in the last message, simulates a problem:
 *
 * - `[slow]` pauses between words, `[long]` five thousand words, `[silent]` no response
 * - `[empty]` no text, `[cut off]` the length limit, `[broken]` a connection that breaks
 * - `[loop]` the same character, three thousand times
 * - `[error]` a service that fails, `[no energy]` one without credit
 */
export const askScriptedModel: typeof fetch = async (_url, init) => {
  const { messages } = JSON.parse(String(init?.body)) as { messages: Message[] };
  const signal = init?.signal ?? undefined;
  const lastMessage = messages.at(-1)!.content;
  const simulates = (word: string) => lastMessage.includes(`[${word}]`);
  if (simulates("error")) return new Response("{}", { status: 500 });
  if (simulates("no energy")) return new Response("{}", { status: 402 });

  const answer = simulates("empty")
    ? ""
    : simulates("loop")
      ? ">".repeat(3000)
      : answerTo(messages, lastMessage, simulates("long"));
  const isCutOff = simulates("broken") || simulates("cut off");
  const text = isCutOff ? answer.slice(0, answer.length * 0.7) : answer;
  const pause = simulates("silent") ? 600_000 : simulates("slow") ? 150 : 2;
  async function* events() {
    for (const [piece] of text.matchAll(/\s*\S{1,12}/g)) {
      await wait(pause, undefined, { signal });
      yield event({ delta: { content: piece } });
    }
    if (simulates("broken")) return;
    yield event({ delta: {}, finish_reason: simulates("cut off") ? "length" : "stop" });
    yield "data: [DONE]\n\n";
  }
  const remainingEvents = events();
  const body = new ReadableStream({
    async pull(controller) {
      const { done, value } = await remainingEvents.next();
      if (done) controller.close();
      else controller.enqueue(new TextEncoder().encode(value));
    },
  });
  return new Response(body, { headers: { "Content-Type": "text/event-stream" } });
};

const event = (choice: object) => `data: ${JSON.stringify({ choices: [{ index: 0, ...choice }] })}\n\n`;

function answerTo(messages: readonly Message[], question: string, isLong: boolean): string {
  const task = messages[0]!.role === "system" ? messages[0]!.content : "";
  if (task.includes('{"cards"')) return JSON.stringify({ cards: cardsFor(task, question) }, null, 1);
  if (task.includes('{"suggestions"')) return JSON.stringify(promptsFor(JSON.parse(question)), null, 1);
  if (task.includes('{"qfmt"')) return JSON.stringify(lookFor(JSON.parse(question)), null, 1);
  const texts = /\p{Script=Han}/u.test(question) ? chinese : english;
  if (/quiz|test me|ask me|出题|测验|测试|考考|选择题/i.test(question)) return texts.quiz;
  const topic = topicOf(question);
  if (messages.some(({ role }) => role === "assistant")) return texts.more(topic);
  const explanation = texts.explanation(topic);
  return isLong
    ? Array(texts === chinese ? 45 : 60)
        .fill(explanation)
        .join("\n\n")
    : explanation;
}

/** The topic of a question is in its last line. */
const topicOf = (question: string) =>
  question
    .replace(/\[[^\]]*\]|<[^>]*>/g, "")
    .split(/[\n:：]/)
    .flatMap((line) => line.trim() || [])
    .at(-1)
    ?.slice(0, 60) ?? "…";

const english = {
  explanation: (topic: string) => `## ${topic}

**In short:** it is easier to remember once you know *why* it is so.

| Step | What to do | Why |
| --- | --- | --- |
| 1 | Say it in your own words | You notice what is missing |
| 2 | Find an example | Examples stay in mind |
| 3 | Come back tomorrow | Forgetting a little helps |

What you still know after $t$ days follows a curve:

$$R = e^{-t/S}$$

- $S$ grows each time you remember.
- Short rounds every day beat a long one.`,
  more: (topic: string) =>
    `About “${topic}”: start from what you know already, then change **one** thing and see what follows.`,
  quiz: `Which of these helps you most to remember something for years?

A. Reading it three times in a row
B. Recalling it again after some days
C. Underlining it
D. Copying it once

Answer: B

Recalling is what makes a memory last.`,
};

const chinese: typeof english = {
  explanation: (topic) => `## ${topic}

**简单来说：** 明白了*为什么*，就更容易记住。

| 步骤 | 做法 | 原因 |
| --- | --- | --- |
| 1 | 用自己的话说一遍 | 会发现漏掉的地方 |
| 2 | 找一个例子 | 例子更容易留在脑中 |
| 3 | 明天再回来看 | 忘掉一点反而有帮助 |

过了 $t$ 天还记得多少，大致符合这条曲线：

$$R = e^{-t/S}$$

- 每次成功回忆，$S$ 都会变大。
- 每天学一点，胜过一次学很久。`,
  more: (topic) => `关于「${topic}」：先从已经知道的出发，再只改变**一个**条件，看看结果有什么不同。`,
  quiz: `下面哪种做法最有助于长期记住一个知识点？

A. 连续读三遍
B. 隔几天再回忆一次
C. 划线标记
D. 抄写一遍

答案：B

主动回忆才能让记忆更持久。`,
};

/** Fills the card formats of the prompt, one after the other, with sentences of the text. */
function cardsFor(task: string, source: string): JsonMap[] {
  const forms = task.split("\n").flatMap((line) => (line.startsWith('{"') ? extractJsonObjects(line) : []));
  const count = Number(task.match(/Make (\d+) cards/)?.[1] ?? 1);
  const sentences = source
    .split(textMark)
    .at(-1)!
    .replace(/\[[^\]]*\]|^---.*---$/gm, "")
    .split(/(?<=[。！？!?])|(?<=\.)\s|\n+/)
    .flatMap((sentence) => sentence.trim() || []);
  return Array.from({ length: Math.min(count, Math.max(sentences.length, forms.length)) }, (_, index) =>
    cardOf(forms[index % forms.length]!, sentences[index % sentences.length] ?? source),
  );
}

function cardOf(form: JsonMap, sentence: string): JsonMap {
  const isChinese = /\p{Script=Han}/u.test(sentence);
  const words = sentence.match(isChinese ? /\p{Script=Han}{2}/gu : /[\p{L}\p{N}]+/gu) ?? [sentence];
  const word = words.toSorted((one, other) => other.length - one.length)[0]!;
  const question = isChinese ? `关于“${word}”，文中怎么说？` : `What does the text say about “${word}”?`;
  const texts: JsonMap = {
    front: question,
    back: sentence,
    text: sentence.replace(word, `{{c1::${word}}}`),
    extra: "",
    question: sentence.replace(word, "____"),
    options: isChinese
      ? [`A. ${word}`, "B. 时间", "C. 方法", "D. 数量"]
      : [`A. ${word}`, "B. time", "C. nothing", "D. distance"],
    answer: "A",
    explanation: sentence,
  };
  const filled = Object.fromEntries(
    Object.entries(form).map(([name, value]) => [name, name in texts ? texts[name] : value]),
  );
  if (!isJsonMap(form.fields)) return filled;
  const fields = Object.keys(form.fields).map((name, index) => [name, index === 0 ? word : sentence]);
  return { ...filled, fields: Object.fromEntries(fields) };
}

function promptsFor({ fields, language, user_instruction: request }: JsonMap): JsonMap {
  const [first, second = first] = (fields as { name: string }[]).map(({ name }) => `{{${name}}}`);
  const isEnglish = String(language).startsWith("en");
  const suffix = request ? (isEnglish ? ` (${request})` : `（${request}）`) : "";
  const prompt = (name: string, prompt_template: string, description: string) => ({
    name: name + suffix,
    prompt_template,
    description,
  });
  return isEnglish
    ? {
        suggestions: [
          prompt("Explain it simply", `Explain this simply: ${first}`, "For a first understanding."),
          prompt("An example", `Give an example from daily life for: ${second}`, "Makes it concrete."),
          prompt("Quiz me", `Ask me a quiz question about: ${first}`, "To see whether it has stayed."),
        ],
        reply: request ? "Here is a new set, as you asked." : "",
      }
    : {
        suggestions: [
          prompt("简单解释", `请简单解释：${first}`, "先弄懂意思。"),
          prompt("举个例子", `请举一个生活中的例子：${second}`, "让内容更具体。"),
          prompt("考考我", `请出一道选择题考考我：${first}`, "看看有没有记住。"),
        ],
        reply: request ? "已按你的要求换了一组。" : "",
      };
}

function lookFor({ current_qfmt, current_afmt, field_names, language }: JsonMap): JsonMap {
  const [first = "Front", second = "Back"] = field_names as string[];
  const framed = (html: string) => `<div class="look">\n${html}\n</div>`;
  return {
    qfmt: framed(String(current_qfmt || `{{${first}}}`)),
    afmt: framed(String(current_afmt || `{{FrontSide}}\n<hr id="answer">\n{{${second}}}`)),
    css: `.card .look { padding: 20px; border-radius: 16px; background: #eef5ff; color: #12304f; line-height: 1.6; }
.card .look .look { padding: 0; }
.card.nightMode .look { background: #16263a; color: #dcebff; }`,
    explanation: String(language).startsWith("en") ? "Calm blue, with more room." : "柔和的蓝色，留白更多。",
  };
}
