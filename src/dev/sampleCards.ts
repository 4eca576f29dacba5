import type { NotetypeId } from "../core/db/ids";
import {
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  noteField,
  StockKind,
} from "../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../core/db/setup/buildStockNotetypes";
import type { CardToRender } from "../features/render/renderCardSides";

/** A card for tests and the gallery. Learners never get it. */
export interface SampleCard {
  readonly id: string;
  readonly notetype: AnkiNotetype;
  readonly flds: readonly string[];
  readonly ord: number;
  readonly typedAnswer?: string;
}

/** A card of a built-in note type. */
export function stockCard(
  id: string,
  kind: number,
  flds: readonly string[],
  more: Partial<SampleCard> = {},
): SampleCard {
  return { id, notetype: stockNotetypeForKind(kind, "en"), flds, ord: 0, ...more };
}

interface OwnNotetype {
  fields: Readonly<Record<string, string>>;
  qfmt: string;
  afmt: string;
  css?: string;
}

/** A card of a custom note type. */
export function ownCard(id: string, { fields, css = "", ...template }: OwnNotetype): SampleCard {
  const notetype = ankiNotetype({
    id: 1700000000000 as NotetypeId,
    name: id,
    css,
    flds: Object.keys(fields).map((name, ord) => noteField({ name, ord })),
    tmpls: [cardTemplate({ name: "Recognition", ord: 0, ...template })],
  });
  return { id, notetype, flds: Object.values(fields), ord: 0 };
}

/** One card of every built-in note type, and other kinds that are common in real collections. */
export const sampleCards: readonly SampleCard[] = [
  stockCard("basic", StockKind.basic, [
    "光合作用的原料和产物是什么？",
    "<b>Photosynthesis</b><ul><li>原料：CO<sub>2</sub>、水、光</li><li>产物：葡萄糖、O<sub>2</sub></li></ul>",
  ]),
  stockCard("type", StockKind.typeAnswer, ["「图书馆」用英语怎么说？", "library"], { typedAnswer: "libary" }),
  stockCard("cloze", StockKind.cloze, [
    "{{c1::Mitochondria::organelle}} turn {{c2::glucose}} into ATP. 细胞的能量来自{{c1::线粒体}}。",
    "Plants have them, too.",
  ]),
  stockCard(
    "type-cloze",
    StockKind.typeToCompare,
    ["go, {{c1::went}}, {{c1::gone::perfect}}", "An irregular verb. 不规则动词"],
    { typedAnswer: '{"0":"went","1":"goed"}' },
  ),
  stockCard(
    "optional-reversed",
    StockKind.optionalReversed,
    ["serendipity", "意外发现美好事物的运气", "yes"],
    { ord: 1 },
  ),
  stockCard("reversed", StockKind.reversed, ["熵", "entropy, \\(S = k \\ln W\\)"], { ord: 1 }),
  stockCard("masks", StockKind.imageOcclusion, [
    '<img src="flower parts.svg">',
    [
      "{{c1::image-occlusion:rect:left=0.8:top=0.26:width=0.13:height=0.08:fill=#f59e0b:oi=true:id=a}}",
      "{{c2::image-occlusion:ellipse:left=0.71:top=0.05:width=0.17:height=0.09:fill=#10b981:oi=true:id=b}}",
      "{{c3::image-occlusion:rect:left=0.82:top=0.74:width=0.1:height=0.08:oi=false:id=c}}",
      "{{c4::image-occlusion:polygon:left=0.17:top=0.66:width=0.14:height=0.08:points=0.17,0.66;0.31,0.66;0.29,0.75;0.18,0.74:fill=#8b5cf6:oi=true:id=d}}",
    ].join("\n"),
    "Parts of a flower 花的结构",
    "The sepals once closed the bud.",
    "",
  ]),
  stockCard("choice", StockKind.choice, [
    "Which planet has the shortest day? 哪颗行星的一天最短？",
    "A. Earth 地球<br>B. Jupiter 木星<br>C. Mercury 水星<br>D. Venus 金星",
    "B",
    "Jupiter turns once in 9 hours and 56 minutes.",
  ]),
  // Like in a shared deck: sections, sounds, speech, a hint, and styles of its own.
  ownCard("vocabulary", {
    css: ".card { font-size: 22px; text-align: center } .word { color: #1d4ed8 }",
    qfmt: '<div class="word">{{Word}}</div>{{Sound}}{{hint:Reading}}',
    afmt: [
      "{{FrontSide}}",
      '<hr id="answer">',
      "<table><tr><th>释义</th><td>{{Meaning}}</td></tr></table>",
      "{{#Image}}{{Image}}{{/Image}}",
      "{{#Example}}<p><i>{{Example}}</i></p>{{tts en_US speed=0.9:Example}}{{/Example}}",
    ].join("\n"),
    fields: {
      Word: "resilient",
      Sound: "[sound:resilient.mp3]",
      Image: '<img src="spring.jpg">',
      Reading: "/rɪˈzɪliənt/",
      Meaning: "<b>adj.</b> 有弹性的；能迅速恢复的",
      Example: "She is <u>resilient</u> enough to start again.",
    },
  }),
  stockCard("code", StockKind.basic, [
    "What does <code>items.at(-1)</code> give when \\(n = 0\\)?",
    '<pre><code class="language-ts">function last&lt;T&gt;(items: T[]): T | undefined {\n  return items.at(-1); // undefined when a &lt; b &amp;&amp; empty\n}</code></pre>The last item.',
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
