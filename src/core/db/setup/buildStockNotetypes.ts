import type { Language, Text } from "../../text/Text";
import type { NotetypeId } from "../ids";
import {
  type AnkiNoteField,
  type AnkiNotetype,
  ankiNotetype,
  cardTemplate,
  defaultFieldFormat,
  type FieldContentType,
  noteField,
  StockKind,
} from "../notetypes/AnkiNotetype";

interface StockField {
  name: string;
  description?: Text;
  tag?: number;
  contentType?: FieldContentType;
}

interface StockNotetype {
  id: number;
  name: Text;
  kind: number;
  isCloze?: boolean;
  fields: readonly StockField[];
  /** Question and answer template of each card. */
  cards: readonly (readonly [qfmt: string, afmt: string])[];
}

const lines = (...texts: string[]) => texts.join("\n");

const front: StockField = { name: "Front", description: { zh: "正面内容", en: "Front content" } };
const back: StockField = { name: "Back", description: { zh: "背面答案", en: "Back answer" } };
const clozeFields: readonly StockField[] = [
  { name: "Text", description: { zh: "带 c1 挖空标记的文本", en: "Text with c1 cloze tag" } },
  { name: "Back Extra", description: { zh: "背面补充说明", en: "Back extra info" } },
];

const answerWithBack = lines("{{FrontSide}}", '<hr id="answer">', "{{Back}}");
const clozeAnswer = lines("{{cloze:Text}}", '<hr id="answer">', "{{Back Extra}}");
const maskedImage = lines("{{#Header}}{{Header}}<br>{{/Header}}", "{{Image}}", "{{cloze:Occlusions}}");

/** In the order in which the app offers them. Never change ids and names: collections store them. */
const stockNotetypes: readonly StockNotetype[] = [
  {
    id: 1600000000000,
    name: { zh: "基础问答", en: "Q&A" },
    kind: StockKind.basic,
    fields: [front, back],
    cards: [["{{Front}}", answerWithBack]],
  },
  {
    id: 1600000000001,
    name: { zh: "打字输入", en: "Q&A (type in answer)" },
    kind: StockKind.typeAnswer,
    fields: [front, back],
    cards: [[lines("{{Front}}", "{{type:Back}}"), answerWithBack]],
  },
  {
    id: 1600000000002,
    name: { zh: "文字遮罩", en: "Text Mask" },
    kind: StockKind.cloze,
    isCloze: true,
    fields: clozeFields,
    cards: [["{{cloze:Text}}", clozeAnswer]],
  },
  {
    id: 1600000000006,
    name: { zh: "打字比对", en: "Type-to-compare" },
    kind: StockKind.typeToCompare,
    isCloze: true,
    fields: clozeFields,
    cards: [["{{type:cloze:Text}}", clozeAnswer]],
  },
  {
    id: 1600000000003,
    name: { zh: "可选双向", en: "Q&A (optional reversed)" },
    kind: StockKind.optionalReversed,
    fields: [
      front,
      back,
      {
        name: "Add Reverse",
        description: { zh: "非空时自动生成反向卡片", en: "Generate reverse card when non-empty" },
      },
    ],
    cards: [
      ["{{Front}}", answerWithBack],
      [
        "{{#Add Reverse}}{{Back}}{{/Add Reverse}}",
        lines("{{#Add Reverse}}{{FrontSide}}", '<hr id="answer">', "{{Front}}{{/Add Reverse}}"),
      ],
    ],
  },
  {
    id: 1600000000004,
    name: { zh: "正反双向", en: "Q&A (and reversed)" },
    kind: StockKind.reversed,
    fields: [front, back],
    cards: [
      ["{{Front}}", answerWithBack],
      ["{{Back}}", lines("{{FrontSide}}", '<hr id="answer">', "{{Front}}")],
    ],
  },
  {
    id: 1600000000005,
    name: { zh: "图片遮罩", en: "Image Mask" },
    kind: StockKind.imageOcclusion,
    isCloze: true,
    fields: [
      { name: "Image", tag: 1, contentType: "image" },
      { name: "Occlusions", tag: 0, contentType: "imageOcclusion" },
      { name: "Header", tag: 2, contentType: "plainText" },
      { name: "Back Extra", tag: 3 },
      { name: "Comments", tag: 4 },
    ],
    cards: [
      [
        maskedImage,
        lines(
          maskedImage,
          '<hr id="answer">',
          "{{#Back Extra}}{{Back Extra}}<br>{{/Back Extra}}",
          "{{#Comments}}{{Comments}}{{/Comments}}",
        ),
      ],
    ],
  },
  {
    id: 1600000000007,
    name: { zh: "选择题", en: "Choice" },
    kind: StockKind.choice,
    fields: [
      { name: "Question", description: { zh: "题目题干", en: "The question" } },
      {
        name: "Options",
        description: { zh: "选项列表（A. / B. / C. / D.）", en: "List of options (A. / B. / C. / D.)" },
      },
      {
        name: "Answer",
        description: { zh: "正确答案标号（如 A 或 B）", en: "Letter of the correct answer, such as A or B" },
        contentType: "plainText",
      },
      { name: "Explanation", description: { zh: "解析与补充说明", en: "Explanation and further notes" } },
    ],
    // The card renderer finds the parts of a choice card by these class names.
    cards: [
      [
        lines(
          '<div class="choice-card">',
          '  <div class="choice-question">{{Question}}</div>',
          '  <div class="choice-options">',
          "    {{Options}}",
          "  </div>",
          "</div>",
        ),
        lines(
          "{{FrontSide}}",
          '<hr id="answer">',
          '<div class="choice-answer-section">',
          '  <div class="choice-correct-badge">正确答案：<span class="choice-answer-key">{{Answer}}</span></div>',
          "  {{#Explanation}}",
          '  <div class="choice-explanation">{{Explanation}}</div>',
          "  {{/Explanation}}",
          "</div>",
        ),
      ],
    ],
  },
];

/** Every collection has these eight note types. They cannot be deleted. */
export function buildStockNotetypes(language: Language = "zh"): AnkiNotetype[] {
  return stockNotetypes.map(({ id, name, kind, isCloze = false, fields, cards }) =>
    ankiNotetype({
      id: id as NotetypeId,
      name: name[language],
      type: isCloze ? 1 : 0,
      originalStockKind: kind,
      preventDeletion: true,
      flds: fields.map((field, ord) => stockField(field, ord, language)),
      tmpls: cards.map(([qfmt, afmt], ord) =>
        cardTemplate({
          name: cards.length === 1 ? name[language] : `${name[language]} ${ord + 1}`,
          ord,
          qfmt,
          afmt,
          preventDeletion: true,
          originalStockKind: kind,
        }),
      ),
    }),
  );
}

function stockField(
  { name, description, tag, contentType = "richText" }: StockField,
  ord: number,
  language: Language,
): AnkiNoteField {
  return noteField({
    name,
    ord,
    description: description?.[language] ?? "",
    tag,
    preventDeletion: true,
    formatConfig: { ...defaultFieldFormat, contentType },
  });
}

/** Returns the built-in note type of a kind, or the basic one if there is none. */
export function stockNotetypeForKind(kind: number, language?: Language): AnkiNotetype {
  const built = buildStockNotetypes(language);
  return built.find((notetype) => notetype.originalStockKind === kind) ?? (built[0] as AnkiNotetype);
}
