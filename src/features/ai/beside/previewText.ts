import type { Text } from "../../../core/text/Text";
import type { AiNote } from "../AiNote";
import { fillPromptPlaceholders } from "../fillPromptPlaceholders";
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

/** The beginning of an answer without its signs. */
export const answerPreview = (content: string): string =>
  content
    .slice(0, 600)
    .replace(/^\s*(?:#+|[-*+>]|\d+\.|\|[-| :]+\|\s*$)\s*/gm, "")
    .replace(/[*_`]+/g, "")
    .replace(/[$|]+/g, " ")
    .replace(/\s+/g, " ")
    .trim();
