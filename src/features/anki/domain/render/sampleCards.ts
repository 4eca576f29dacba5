import {
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  noteField,
  StockKind,
} from "../../../../core/db/AnkiNotetype";
import { stockNotetypeForKind } from "../../../../core/db/buildStockNotetypes";
import type { NotetypeId } from "../../../../core/db/ids";
import type { CardToRender } from "./renderCardSides";

/** A card to try things out with; no learner ever gets it. */
export interface SampleCard {
  readonly notetype: AnkiNotetype;
  readonly flds: readonly string[];
  readonly ord: number;
  readonly typedAnswer?: string;
}

function stockCard(kind: number, flds: readonly string[], more: Partial<SampleCard> = {}): SampleCard {
  return { notetype: stockNotetypeForKind(kind, "en"), flds, ord: 0, ...more };
}

/** As a shared deck brings it: sections, sounds, speech, a hint, and a look of its own. */
const vocabularyNotetype = ankiNotetype({
  id: 1700000000000 as NotetypeId,
  name: "Vocabulary 4000",
  css: ".card { font-size: 22px; text-align: center } .word { color: #1d4ed8 }",
  flds: ["Word", "Sound", "Image", "Reading", "Meaning", "Example"].map((name, ord) =>
    noteField({ name, ord }),
  ),
  tmpls: [
    cardTemplate({
      name: "Recognition",
      ord: 0,
      qfmt: '<div class="word">{{Word}}</div>{{Sound}}{{hint:Reading}}',
      afmt: [
        "{{FrontSide}}",
        '<hr id="answer">',
        "<table><tr><th>释义</th><td>{{Meaning}}</td></tr></table>",
        "{{#Image}}{{Image}}{{/Image}}",
        "{{#Example}}<p><i>{{Example}}</i></p>{{tts en_US speed=0.9:Example}}{{/Example}}",
      ].join("\n"),
    }),
  ],
});

/** One card of every built-in note type, and what else people's collections are full of. */
export const sampleCards: readonly SampleCard[] = [
  stockCard(StockKind.basic, [
    "光合作用的原料和产物是什么？",
    "<b>Photosynthesis</b><ul><li>原料：CO<sub>2</sub>、水、光</li><li>产物：葡萄糖、O<sub>2</sub></li></ul>",
  ]),
  stockCard(StockKind.typeAnswer, ["「图书馆」用英语怎么说？", "library"], { typedAnswer: "libary" }),
  stockCard(StockKind.cloze, [
    "{{c1::Mitochondria::organelle}} turn {{c2::glucose}} into ATP. 细胞的能量来自{{c1::线粒体}}。",
    "Plants have them, too.",
  ]),
  stockCard(
    StockKind.typeToCompare,
    ["go, {{c1::went}}, {{c1::gone::perfect}}", "An irregular verb. 不规则动词"],
    {
      typedAnswer: '{"0":"went","1":"goed"}',
    },
  ),
  stockCard(StockKind.optionalReversed, ["serendipity", "意外发现美好事物的运气", "yes"], { ord: 1 }),
  stockCard(StockKind.reversed, ["熵", "entropy, \\(S = k \\ln W\\)"], { ord: 1 }),
  stockCard(StockKind.imageOcclusion, [
    '<img src="flower parts.svg">',
    "{{c1::image-occlusion:rect:left=0.8:top=0.26:width=0.13:height=0.08:fill=#f59e0b:oi=true:id=1}}\n{{c2::image-occlusion:ellipse:left=0.71:top=0.05:width=0.17:height=0.09:oi=true:id=2}}",
    "Parts of a flower 花的结构",
    "The sepals once closed the bud.",
    "",
  ]),
  stockCard(StockKind.choice, [
    "Which planet has the shortest day? 哪颗行星的一天最短？",
    "A. Earth 地球<br>B. Jupiter 木星<br>C. Mercury 水星<br>D. Venus 金星",
    "B",
    "Jupiter turns once in 9 hours and 56 minutes.",
  ]),
  {
    notetype: vocabularyNotetype,
    flds: [
      "resilient",
      "[sound:resilient.mp3]",
      '<img src="spring.jpg">',
      "/rɪˈzɪliənt/",
      "<b>adj.</b> 有弹性的；能迅速恢复的",
      "She is <u>resilient</u> enough to start again.",
    ],
    ord: 0,
  },
  stockCard(StockKind.basic, [
    "What does <code>items.at(-1)</code> give when \\(n = 0\\)?",
    '<pre><code class="language-ts">const last = items.at(-1); // T | undefined\nif (a &lt; b) { … }</code></pre>',
  ]),
];

export function sampleToRender({ notetype, flds, ord, typedAnswer }: SampleCard): CardToRender {
  const { qfmt, afmt } = notetype.tmpls[ord] ?? notetype.tmpls[0]!;
  return {
    questionFormat: qfmt,
    answerFormat: afmt,
    cardOrdinal: ord,
    fieldValues: new Map(notetype.flds.map(({ name }, index) => [name, flds[index] ?? ""])),
    typedAnswer,
  };
}
