import { expect, it } from "vitest";
import { parseHtml, textOf } from "../../../../core/text/html";
import { type ContentToken, sourceOf } from "./contentTokens";
import { renderCardSides } from "./renderCardSides";
import { sampleCards, sampleToRender } from "./sampleCards";

/** What a learner reads, in order, without pictures, sounds and marks. */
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
            isAnswerSide ? token.exp : "",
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

it.each<[number, string, string]>([
  [0, "光合作用的原料和产物是什么？", "Photosynthesis原料：CO2、水、光产物：葡萄糖、O2"],
  [1, "「图书馆」用英语怎么说？", "library"],
  [2, "organelle turn glucose into ATP. 细胞的能量来自[...]。", "Plants have them, too."],
  [3, "go, ,", "An irregular verb. 不规则动词"],
  [4, "意外发现美好事物的运气", "serendipity"],
  [5, "entropy, \\(S = k \\ln W\\)", "熵"],
  [6, "Parts of a flower 花的结构", "The sepals once closed the bud."],
  [
    7,
    "Which planet has the shortest day? 哪颗行星的一天最短？ A) Earth 地球 B) Jupiter 木星 C) Mercury 水星 D) Venus 金星",
    "Jupiter turns once in 9 hours and 56 minutes.",
  ],
  [
    8,
    "resilient Show Reading/rɪˈzɪliənt/",
    "释义adj. 有弹性的；能迅速恢复的 She is resilient enough to start again.",
  ],
  [
    9,
    "What does items.at(-1) give when \\(n = 0\\) ?",
    "const last = items.at(-1); // T | undefined if (a < b) { … }",
  ],
])("shows sample card %i as its note type means it", (index, front, back) => {
  const sides = renderCardSides(sampleToRender(sampleCards[index]!));
  expect(readText(sides.questionTokens, false)).toBe(front);
  expect(readText(sides.answerTokens, true)).toContain(back);
});
