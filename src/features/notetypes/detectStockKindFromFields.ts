import { type AnkiNoteField, type AnkiNotetype, StockKind } from "../../core/db/notetypes/AnkiNotetype";

/** These functions detect the role of a field by its name in lower case. */
const isFrontFieldName = isOneOf("front", "正面", "问题", "question");
const isBackFieldName = isOneOf("back", "背面", "答案", "answer");
const isTextFieldName = isOneOf("text", "文字", "文本", "content");
const isBackExtraFieldName = isOneOf("back extra", "背面额外", "背面补充", "extra", "补充");
const isAddReverseFieldName = isOneOf("add reverse", "添加翻转", "翻转", "add reversed", "reverse");

function isOneOf(...names: string[]): (name: string | undefined) => boolean {
  return (name) => name !== undefined && names.includes(name);
}

export interface NotetypeToDetect extends Pick<AnkiNotetype, "name" | "type"> {
  readonly flds: readonly Pick<AnkiNoteField, "name" | "ord">[];
}

/** Guesses the built-in kind of a note type whose package does not state it. */
export function detectStockKindFromFields({ flds, name: notetypeName, type }: NotetypeToDetect): number {
  const name = notetypeName.trim().toLowerCase();
  const fields = flds
    .toSorted((one, other) => one.ord - other.ord)
    .map((field) => field.name.trim().toLowerCase());
  const [first, second, third = "", fourth, fifth] = fields;

  if (fields.length === 2 && isTextFieldName(first) && isBackExtraFieldName(second)) {
    if (type === 1 || /cloze|填空/.test(name)) return StockKind.cloze;
  }
  if (isFrontFieldName(first) && isBackFieldName(second)) {
    if (fields.length === 3 && isAddReverseFieldName(third)) return StockKind.optionalReversed;
    if (fields.length === 2) {
      if (/type in|输入答案|type-in|typing/.test(name)) return StockKind.typeAnswer;
      return /reversed|双向/.test(name) ? StockKind.reversed : StockKind.basic;
    }
  }
  const isMask =
    [first, second, third, fifth].join() === "image,occlusions,header,comments" &&
    isBackExtraFieldName(fourth);
  if (isMask && fields.length === 5) return StockKind.imageOcclusion;

  const hasOptions = /option|选项|choices/.test(second ?? "") && /answer|答案|key/.test(third);
  if (isFrontFieldName(first) && hasOptions) return StockKind.choice;

  const isNamedChoice = /choice|选择题|单选|多选/.test(name);
  return isNamedChoice && fields.some((field) => /option|选项|answer|答案/.test(field))
    ? StockKind.choice
    : StockKind.none;
}
