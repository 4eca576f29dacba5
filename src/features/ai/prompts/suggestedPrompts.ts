import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { NotetypeId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import type { Language } from "../../../core/text/Text";
import { fieldDisplayLabel } from "../../notetypes/fieldDisplayLabel";
import { textFieldsOf } from "../AiNote";
import {
  type AiPrompt,
  AiPromptRepository,
  blankPrompt,
  type NewAiPrompt,
  promptKey,
} from "./AiPromptRepository";

/** A prompt that was suggested for a note type, and that the learner has not saved. */
export type PromptSuggestion = Pick<AiPrompt, "name" | "promptTemplate" | "type" | "tone"> & {
  readonly description: string;
};

const languageMarks = { zh: "_zh-CN_", en: "_en-US_" } satisfies Record<Language, string>;
const knownMarks = ["_zh-CN_", "_en-US_", "_en_"];

/** Whether a suggested prompt is in this language. Older ones have none in their id, and are Chinese. */
export function isInLanguage({ id }: Pick<AiPrompt, "id">, language: Language): boolean {
  return knownMarks.some((mark) => id.includes(mark))
    ? id.includes(languageMarks[language])
    : language === "zh";
}

interface NewSuggestions {
  readonly notetypeId: NotetypeId;
  readonly language: Language;
  readonly suggestions: readonly PromptSuggestion[];
  readonly now: number;
}

/** Replaces the stored suggestions of this language. An empty list changes nothing. */
export async function storeSuggestions(
  transaction: DatabaseTransaction,
  newSuggestions: NewSuggestions,
): Promise<void> {
  const { notetypeId, language, suggestions, now } = newSuggestions;
  if (suggestions.length === 0) return;
  const targetId = `${notetypeId}`;
  const stored = await AiPromptRepository.getPrompts(transaction, { scopeType: "notetype", targetId });
  for (const prompt of stored)
    if (prompt.isSuggested && isInLanguage(prompt, language))
      await AiPromptRepository.deletePrompt(transaction, prompt);
  for (const [place, { description: _, ...suggestion }] of suggestions.entries())
    await AiPromptRepository.savePrompt(transaction, {
      ...blankPrompt,
      ...suggestion,
      id: `suggested_${notetypeId}${languageMarks[language]}${place}`,
      targetId,
      isSuggested: true,
      sortOrder: place,
      now,
    });
}

interface SuggestionToKeep {
  readonly prompt: NewAiPrompt;
  readonly notetypeId: NotetypeId;
  /** The name of the suggestion, under which its answers are stored. */
  readonly formerName: string;
  readonly now: number;
}

/** Saves a suggested prompt as the learner's own, and moves its answers there. */
export async function keepSuggestion(
  transaction: DatabaseTransaction,
  { prompt, notetypeId, formerName, now }: SuggestionToKeep,
): Promise<void> {
  await AiPromptRepository.savePrompt(transaction, { ...prompt, isSuggested: false, now });
  const formerKey = promptKey({ id: "", name: formerName, isSuggested: true });
  for (const table of ["note_ai_expansions", "ai_chat_sessions"])
    await transaction.runStatement(
      `UPDATE OR REPLACE ${table} SET prompt_id = ?1
       WHERE prompt_id = ?2 AND note_id IN (SELECT id FROM notes WHERE mid = ?3)`,
      [prompt.id, formerKey, notetypeId],
    );
}

const starters: Record<Language, readonly (readonly [name: string, question: string])[]> = {
  zh: [
    ["讲解一下", "请讲解这张卡片的内容：先用一句话说明要点，再说清为什么。"],
    ["举个例子", "请为这张卡片的内容举一两个贴近生活、容易记住的例子。"],
    ["考考我", "请根据这张卡片的内容出一道选择题考考我。"],
  ],
  en: [
    ["Explain", "Explain what this card is about: the point in one sentence first, then why it is so."],
    ["Example", "Give one or two examples from daily life for this card that are easy to remember."],
    ["Quiz me", "Ask me a multiple-choice question about this card."],
  ],
};

/** With fewer prompts of their own, the learner also sees the built-in ones. */
export const enoughPrompts = 3;

/** Returns the built-in prompts that are offered beside the learner's own. */
export const startersBeside = (
  own: readonly AiPrompt[],
  { notetype, language }: { notetype: AnkiNotetype; language: Language },
): readonly AiPrompt[] =>
  own.length < enoughPrompts
    ? starterPrompts(notetype, language).filter(({ name }) => own.every((prompt) => prompt.name !== name))
    : [];

/** Returns the built-in prompts for a note type. */
export function starterPrompts(notetype: AnkiNotetype, language: Language): AiPrompt[] {
  const fields = textFieldsOf(notetype).map(
    (field) => `${fieldDisplayLabel(notetype, field)[language]}: {{${field.name}}}`,
  );
  return starters[language].map(([name, question], place) => ({
    ...blankPrompt,
    id: `starter_${place}`,
    targetId: `${notetype.id}`,
    name,
    promptTemplate: [question, "", ...fields].join("\n"),
    isSuggested: true,
    sortOrder: place,
    createdAt: 0,
    updatedAt: 0,
  }));
}
