import { expect, it } from "vitest";
import { parseHtml, textOf } from "../core/text/html";
import { type ContentToken, sourceOf } from "../features/render/contentTokens";
import { renderCardSides } from "../features/render/renderCardSides";
import { sampleCards, sampleToRender } from "./sampleCards";

/** Returns the text that a learner reads, without pictures, sounds and formatting. */
function readText(tokens: readonly ContentToken[], isAnswerSide: boolean): string {
  const read = (inner: readonly ContentToken[]) => readText(inner, isAnswerSide);
  return tokens
    .map((token) => {
      switch (token.kind) {
        case "qa":
          return read([...token.questionTokens, ...token.answerTokens]);
        case "clozeGroup":
        case "clozeExtra":
          return read(token.tokens);
        case "choiceGroup":
          return [
            ...token.options.map((option) => `${option.label}) ${option.text}`),
            isAnswerSide ? read(token.exp) : "",
          ].join(" ");
        case "typeAnswerResult":
          return "";
        case "text":
        case "math":
        case "code":
          return textOf(parseHtml(sourceOf(token)));
        default:
          return "";
      }
    })
    .join(" ")
    .replace(/\s+/g, " ")
    .trim();
}

it.each<[string, string, string]>([
  ["basic", "光合作用的原料和产物是什么？", "Photosynthesis原料：CO2、水、光产物：葡萄糖、O2"],
  ["type", "「图书馆」用英语怎么说？", "library"],
  ["cloze", "organelle turn glucose into ATP. 细胞的能量来自[...]。", "Plants have them, too."],
  ["type-cloze", "go, ,", "An irregular verb. 不规则动词"],
  ["optional-reversed", "意外发现美好事物的运气", "serendipity"],
  ["reversed", "entropy, \\(S = k \\ln W\\)", "熵"],
  ["masks", "Parts of a flower 花的结构", "The sepals once closed the bud."],
  [
    "choice",
    "Which planet has the shortest day? 哪颗行星的一天最短？ A) Earth 地球 B) Jupiter 木星 C) Mercury 水星 D) Venus 金星",
    "Jupiter turns once in 9 hours and 56 minutes.",
  ],
  [
    "vocabulary",
    "resilient Show Reading/rɪˈzɪliənt/",
    "释义adj. 有弹性的；能迅速恢复的 She is resilient enough to start again.",
  ],
  [
    "code",
    "What does items.at(-1) give when \\(n = 0\\) ?",
    "function last<T>(items: T[]): T | undefined { return items.at(-1); // undefined when a < b && empty }",
  ],
])("renders the sample card %s as its note type intends", (id, front, back) => {
  const sides = renderCardSides(sampleToRender(sampleCards.find((card) => card.id === id)!));
  expect(readText(sides.questionTokens, false)).toBe(front);
  expect(readText(sides.answerTokens, true)).toContain(back);
});
