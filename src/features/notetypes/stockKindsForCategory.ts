import { StockKind } from "../../core/db/notetypes/AnkiNotetype";

/** The built-in kinds in each category of note types. */
const kinds: Readonly<Record<string, readonly number[]>> = {
  basic: [StockKind.basic, StockKind.typeAnswer, StockKind.optionalReversed, StockKind.reversed],
  cloze: [StockKind.cloze, StockKind.typeToCompare],
  image_occlusion: [StockKind.imageOcclusion],
  occlusion: [StockKind.cloze, StockKind.typeToCompare, StockKind.imageOcclusion],
  choice: [StockKind.choice],
};

export const stockKindsForCategory = (category: string): readonly number[] => kinds[category] ?? [];
