import { type AnkiNotetype, StockKind } from "./AnkiNotetype";

/** These functions tell the kind of a note type, by its stock kind, or by its fields and templates. */

/** The field's `tag` is no proof: other programs also number the fields of cloze types. */
export function isImageOcclusion({ originalStockKind: kind, flds, tmpls }: AnkiNotetype): boolean {
  if (kind !== StockKind.none) return kind === StockKind.imageOcclusion;
  return (
    flds.some(({ formatConfig }) => formatConfig.contentType === "imageOcclusion") ||
    tmpls.some(({ qfmt }) => /cloze:occlusions?\}\}/i.test(qfmt))
  );
}

export function isCloze(notetype: AnkiNotetype): boolean {
  const { originalStockKind: kind, type } = notetype;
  return (
    !isImageOcclusion(notetype) &&
    (kind === StockKind.cloze || kind === StockKind.typeToCompare || type === 1)
  );
}

export function isOptionalReversed(notetype: AnkiNotetype): boolean {
  if (isImageOcclusion(notetype)) return false;
  return (
    notetype.originalStockKind === StockKind.optionalReversed ||
    (notetype.preventDeletion && notetype.flds.some((field) => field.name.toLowerCase() === "add reverse"))
  );
}

export function isReversed(notetype: AnkiNotetype): boolean {
  if (isImageOcclusion(notetype)) return false;
  if (notetype.originalStockKind === StockKind.reversed) return true;
  return (
    notetype.preventDeletion &&
    notetype.type === 0 &&
    notetype.tmpls.length > 1 &&
    !isOptionalReversed(notetype)
  );
}

export function isBasicTypeAnswer(notetype: AnkiNotetype): boolean {
  if (isImageOcclusion(notetype) || isCloze(notetype)) return false;
  return (
    notetype.originalStockKind === StockKind.typeAnswer ||
    notetype.tmpls.some((template) => /\{\{type:[^}]+\}\}/.test(template.qfmt))
  );
}

export function isChoice({ originalStockKind: kind, name, flds }: AnkiNotetype): boolean {
  const hasField = (en: string, zh: string) =>
    flds.some((field) => field.name.toLowerCase().includes(en) || field.name.includes(zh));
  // Imported types are named after their deck, and 选择性必修 is a school subject.
  const isNamedChoice = kind === StockKind.none && /choice|选择(?!性)/i.test(name);
  return (
    kind === StockKind.choice || isNamedChoice || (hasField("option", "选项") && hasField("answer", "答案"))
  );
}

export function isBasic(notetype: AnkiNotetype): boolean {
  const otherKinds = [isCloze, isImageOcclusion, isChoice, isReversed, isOptionalReversed];
  if (otherKinds.some((test) => test(notetype))) return false;
  const { originalStockKind: kind, type, flds } = notetype;
  return kind === StockKind.basic || kind === StockKind.typeAnswer || (type === 0 && flds.length < 3);
}
