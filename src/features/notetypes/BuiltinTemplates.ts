import { StockKind } from "../../core/db/notetypes/AnkiNotetype";

interface TemplateToDetect {
  readonly qfmt: string;
  readonly afmt: string;
  /** The kind that the package states, if any. */
  readonly notetypeKind?: number;
}

/**
 * Detects the built-in kind of a note type by its first template and the kind that the package states. If they
 * differ, the one that is checked first counts.
 */
function detectKind({ qfmt, afmt, notetypeKind }: TemplateToDetect): number {
  const question = qfmt.toLowerCase();
  const answer = afmt.toLowerCase();
  const either = question + answer;
  const isStated = (kind: number) => notetypeKind === kind;

  if (either.includes("cloze:occlusion")) return StockKind.imageOcclusion;
  if (isStated(StockKind.typeToCompare) || either.includes("{{type:cloze:")) return StockKind.typeToCompare;
  if (isStated(StockKind.cloze) || either.includes("{{cloze:")) return StockKind.cloze;
  if (isStated(StockKind.imageOcclusion) || question.includes("image-occlusion"))
    return StockKind.imageOcclusion;
  if (isStated(StockKind.typeAnswer) || either.includes("{{type:")) return StockKind.typeAnswer;
  if (isStated(StockKind.reversed) || isStated(StockKind.optionalReversed)) return notetypeKind!;
  if (isStated(StockKind.choice) || /choice-card|\{\{options\}\}/.test(question)) return StockKind.choice;
  const isBasic = question.includes("{{front}}") && /\{\{(?:back|frontside)\}\}/.test(answer);
  return isBasic ? StockKind.basic : (notetypeKind ?? StockKind.none);
}

export const BuiltinTemplates = { detectKind };
