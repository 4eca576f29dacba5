import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import type { Language } from "../../../core/text/Text";
import { type AiPrompt, blankPrompt, promptKey } from "../prompts/AiPromptRepository";
import { enoughPrompts, isInLanguage, startersBeside } from "../prompts/suggestedPrompts";
import type { NoteAiExpansion } from "./NoteAiExpansionRepository";

const isOwn = ({ isSuggested, name, promptTemplate }: AiPrompt) =>
  !isSuggested && name.trim() !== "" && promptTemplate.trim() !== "";

/**
 * The learner's prompts for a note type, or else what was proposed for it. Until they have some of their own to choose
 * from, those that every card has are offered as well.
 */
export function cardPrompts(
  prompts: readonly AiPrompt[],
  { notetype, language }: { notetype: AnkiNotetype; language: Language },
): readonly AiPrompt[] {
  const own = prompts.filter(isOwn);
  const starters = startersBeside(own, { notetype, language });
  if (own.length > 0) return [...own, ...starters];
  const proposed = new Map<string, AiPrompt>();
  for (const prompt of prompts)
    if (prompt.isSuggested && isInLanguage(prompt, language) && !proposed.has(prompt.name))
      proposed.set(prompt.name, prompt);
  return proposed.size > 0 ? [...proposed.values()] : starters;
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
      sortOrder: 0,
      createdAt,
      updatedAt,
    }));
}

/**
 * Which of them a side of a card offers: the learner's own that are meant for it, or all of these on the answer side where
 * none is, and a few proposals.
 */
export function visibleCardPrompts(prompts: readonly AiPrompt[], isBack: boolean): readonly AiPrompt[] {
  const own = prompts.filter(({ isSuggested }) => !isSuggested);
  const ofSide = own.filter(({ showPosition }) => fitsSide(showPosition, isBack));
  const proposals = prompts.filter(({ isSuggested }) => isSuggested);
  return [...(ofSide.length > 0 || !isBack ? ofSide : own), ...proposals.slice(0, enoughPrompts)];
}

function fitsSide(position: string, isBack: boolean): boolean {
  if (position === "none") return false;
  return position === "front" ? !isBack : position !== "back" || isBack;
}
