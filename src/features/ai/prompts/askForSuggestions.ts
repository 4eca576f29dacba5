import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { suggestPrompts } from "../../../core/net/contract/ai";
import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { sampleOf, textFieldsOf } from "../AiNote";
import { requestAiWork } from "../requestAiWork";
import type { PromptSuggestion } from "./suggestedPrompts";

interface SuggestionRequest {
  readonly notetype: AnkiNotetype;
  /** The texts of a sample note, by field name. */
  readonly sample: ReadonlyMap<string, string>;
  /** The learner's wish, for example shorter prompts. */
  readonly instruction?: string;
  /** The current suggestions. Without `instruction`, the AI returns different ones. */
  readonly current?: readonly PromptSuggestion[];
}

const languageTags = { zh: "zh-CN", en: "en-US" } as const;

/** Asks the AI to suggest prompts for a note type. This is free. */
export const askForSuggestions = atom(
  null,
  async (get, set, { notetype, sample, instruction, current = [] }: SuggestionRequest) => {
    const language = get(screenLanguageProvider);
    const fields = textFieldsOf(notetype).map(({ name }) => name);
    const { suggestions, reply } = await requestAiWork({ get, set }, suggestPrompts, {
      notetype_name: notetypeDisplayName(notetype)[language],
      fields: fields.map((name) => ({ name, type: "text", description: `卡片字段 ${name}` })),
      sample_values: [Object.fromEntries(fields.map((name) => [name, sampleOf(sample.get(name) ?? "")]))],
      language: languageTags[language],
      ...(instruction && { user_instruction: instruction }),
      ...(current.length > 0 && {
        current_prompts: current.map(({ name, type, tone, description, promptTemplate }) => ({
          name,
          type,
          tone,
          description,
          prompt_template: promptTemplate,
        })),
      }),
    });
    return {
      reply,
      suggestions: suggestions.map(
        ({ prompt_template, ...suggestion }): PromptSuggestion => ({
          ...suggestion,
          promptTemplate: prompt_template,
        }),
      ),
    };
  },
);
