import { readableFormula } from "../../../core/text/readableFormula";
import type { Text } from "../../../core/text/Text";
import type { AiNote } from "../AiNote";
import { fillPromptPlaceholders } from "../fillPromptPlaceholders";
import { markFormulas } from "../markFormulas";
import type { AiPrompt } from "../prompts/AiPromptRepository";
import { texts } from "./texts";

/** Returns the prompt with this note's texts, in one line. */
export function previewText(
  { name, promptTemplate }: Pick<AiPrompt, "name" | "promptTemplate">,
  note: AiNote,
): Text {
  const question = fillPromptPlaceholders(promptTemplate, note.texts).replace(/\s+/g, " ").trim();
  return question ? { zh: question, en: question } : texts.tapToGenerate(name);
}

/** Matches an escaped dollar sign, a block formula or an inline formula. */
const dollars = /\\\$|\$\$[\s\S]*?\$\$|\$((?:\\.|[^$\\])+)\$/g;

/** Returns the start of an answer without its Markdown. */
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
