import { readableFormula } from "../../../core/text/readableFormula";
import type { Text } from "../../../core/text/Text";
import type { AiNote } from "../AiNote";
import { fillPromptPlaceholders } from "../fillPromptPlaceholders";
import { markFormulas } from "../markFormulas";
import type { AiPrompt } from "../prompts/AiPromptRepository";
import { texts } from "./texts";

/** What a prompt asks about this note, in one line. */
export function previewText(
  { name, promptTemplate }: Pick<AiPrompt, "name" | "promptTemplate">,
  note: AiNote,
): Text {
  const asked = fillPromptPlaceholders(promptTemplate, note.texts).replace(/\s+/g, " ").trim();
  return asked ? { zh: asked, en: asked } : texts.tapToGenerate(name);
}

/** A dollar of money, a formula with lines of its own, and one within a line. */
const dollars = /\\\$|\$\$[\s\S]*?\$\$|\$((?:\\.|[^$\\])+)\$/g;

/** The beginning of an answer without its signs. */
export const answerPreview = (content: string): string =>
  markFormulas(content.slice(0, 600))
    .replace(dollars, (found, formula?: string) =>
      formula ? readableFormula(formula) : found === "\\$" ? "$" : "…",
    )
    .replace(/^\s*(?:#+|[-*+>]|\d+\.|\|[-| :]+\|\s*$)\s*/gm, "")
    .replace(/[*_`]+/g, "")
    .replace(/\|+/g, " ")
    .replace(/\s+/g, " ")
    .trim();
