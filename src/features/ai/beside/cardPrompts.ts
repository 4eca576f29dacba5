import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import type { Language } from "../../../core/text/Text";
import { type AiPrompt, blankPrompt, promptKey } from "../prompts/AiPromptRepository";
import { enoughPrompts, isInLanguage, startersBeside } from "../prompts/suggestedPrompts";
import type { NoteAiExpansion } from "./NoteAiExpansionRepository";

const isOwn = ({ isSuggested, name, promptTemplate }: AiPrompt) =>
  !isSuggested && name.trim() !== "" && promptTemplate.trim() !== "";

/**
 * Returns the learner's prompts for a note type, with the built-in ones while there are few. If the learner
 * has none, returns the suggested prompts, or else the built-in ones.
 */
export function cardPrompts(
  prompts: readonly AiPrompt[],
  { notetype, language }: { notetype: AnkiNotetype; language: Language },
): readonly AiPrompt[] {
  const own = prompts.filter(isOwn);
  const starters = startersBeside(own, { notetype, language });
  if (own.length > 0) return [...own, ...starters];
  const suggested = new Map<string, AiPrompt>();
  for (const prompt of prompts)
    if (prompt.isSuggested && isInLanguage(prompt, language) && !suggested.has(prompt.name))
      suggested.set(prompt.name, prompt);
  return suggested.size > 0 ? [...suggested.values()] : starters;
}

/** Returns prompts that are no longer offered, but have an answer. Only their name is left to show. */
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
      sortOrder: 0,
      createdAt,
      updatedAt,
    }));
}

/**
 * Returns the prompts for one side of a card: the learner's own for that side, and a few suggested ones. If
 * none is meant for the answer side, it shows all of the learner's own.
 */
export function visibleCardPrompts(prompts: readonly AiPrompt[], isBack: boolean): readonly AiPrompt[] {
  const own = prompts.filter(({ isSuggested }) => !isSuggested);
  const ownOfSide = own.filter(({ showPosition }) => fitsSide(showPosition, isBack));
  const suggested = prompts.filter(({ isSuggested }) => isSuggested);
  return [...(ownOfSide.length > 0 || !isBack ? ownOfSide : own), ...suggested.slice(0, enoughPrompts)];
}

function fitsSide(position: string, isBack: boolean): boolean {
  if (position === "none") return false;
  return position === "front" ? !isBack : position !== "back" || isBack;
}
