import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import type { Language } from "../../../core/text/Text";
import { type AiPrompt, blankPrompt, promptKey } from "../prompts/AiPromptRepository";
import { isInLanguage, starterPrompts } from "../prompts/suggestedPrompts";
import type { NoteAiExpansion } from "./NoteAiExpansionRepository";

/** Proposals that are offered at once. */
const mostSuggestions = 3;

const isOwn = ({ isSuggested, name, promptTemplate }: AiPrompt) =>
  !isSuggested && name.trim() !== "" && promptTemplate.trim() !== "";

/** The learner's prompts for a note type, or else what was proposed for it. */
export function cardPrompts(
  prompts: readonly AiPrompt[],
  { notetype, language }: { notetype: AnkiNotetype; language: Language },
): readonly AiPrompt[] {
  const own = prompts.filter(isOwn);
  if (own.length > 0) return own;
  const proposed = new Map<string, AiPrompt>();
  for (const prompt of prompts)
    if (prompt.isSuggested && isInLanguage(prompt, language) && !proposed.has(prompt.name))
      proposed.set(prompt.name, prompt);
  return proposed.size > 0 ? [...proposed.values()] : starterPrompts(notetype, language);
}

/** What has an answer and is offered no more, by its name. It can be read and asked about, and not run again. */
export function formerPrompts(
  answers: readonly NoteAiExpansion[],
  offered: readonly AiPrompt[],
): readonly AiPrompt[] {
  const keys = new Set(offered.map(promptKey));
  return answers
    .filter(({ promptId, content }) => !keys.has(promptId) && content.trim())
    .map(({ promptId, promptName, tone, createdAt, updatedAt }) => ({
      ...blankPrompt,
      id: promptId,
      name: promptName,
      tone,
      createdAt,
      updatedAt,
    }));
}

/**
 * Which of them a side of a card offers: a few proposals, or the learner's own that are meant for it. On the answer side
 * all of them, where none is.
 */
export function visibleCardPrompts(prompts: readonly AiPrompt[], isBack: boolean): readonly AiPrompt[] {
  if (prompts.some(({ isSuggested }) => isSuggested)) return prompts.slice(0, mostSuggestions);
  const ofSide = prompts.filter(({ showPosition }) => fitsSide(showPosition, isBack));
  return ofSide.length > 0 || !isBack ? ofSide : prompts;
}

function fitsSide(position: string, isBack: boolean): boolean {
  if (position === "none") return false;
  return position === "front" ? !isBack : position !== "back" || isBack;
}

/** The one that stands out. */
export function defaultPromptId(prompts: readonly AiPrompt[]): string | undefined {
  const automatic = prompts.filter(({ autoExecute }) => autoExecute);
  const candidates = automatic.length > 0 ? automatic : prompts;
  const first = Math.min(...candidates.map(({ sortOrder }) => sortOrder));
  return candidates.find(({ sortOrder }) => sortOrder === first)?.id;
}
