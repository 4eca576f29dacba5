import type * as v from "valibot";
import type { suggestPrompts } from "../../src/core/net/contract/ai";
import { extractJsonObjects } from "../../src/core/text/extractJsonObjects";
import type { Message } from "./modelService";

type Request = v.InferOutput<typeof suggestPrompts.request>;
type Suggestions = v.InferInput<typeof suggestPrompts.data>;

const task = `You write prompts that a learner can run on any flashcard of one type. The user describes the type as JSON: its \
fields, a sample card, and maybe the current prompts and a request from the learner.

Answer with JSON alone: {"suggestions": [{"name": "…", "prompt_template": "…", "description": "…"}], "reply": "…"}

- Three prompts that help the learner understand, remember or practice what such cards say. With a request, the whole new set. \
Without one, yours differ from current_prompts.
- name: up to six words. description: one sentence.
- prompt_template: what to ask a model. It names each field that it needs as {{field name}}, exactly as written. The text of \
the card takes that place, and is all that the model sees of it.
- reply: one sentence to the learner about the request, or nothing.
- All in the language that "language" names.`;

export const suggestionMessages = ({ request_id: _, date: __, ...described }: Request): Message[] => [
  { role: "system", content: task },
  { role: "user", content: JSON.stringify(described) },
];

/** Returns the suggestions that refer to a field of the card. */
export function readSuggestions(modelText: string, { fields }: Pick<Request, "fields">): Suggestions {
  const objects = extractJsonObjects(modelText);
  const listedItems = objects.flatMap(({ suggestions }) => (Array.isArray(suggestions) ? suggestions : []));
  const names = new Map(fields.map(({ name }) => [name.toLowerCase(), name]));
  // The name may have a filter before it, as in card templates.
  const fieldNamed = (placeholder: string) =>
    names.get(placeholder.toLowerCase()) ?? names.get(placeholder.toLowerCase().replace(/^.*:\s*/, ""));
  const suggestions = (listedItems.length > 0 ? listedItems : objects).flatMap((item) => {
    const { name, prompt_template, description } = item ?? {};
    if (typeof name !== "string" || typeof prompt_template !== "string" || !name.trim()) return [];
    let asksOfCard = false;
    const template = prompt_template.replace(/\{{1,2}([^{}]+)\}{1,2}/g, (whole, placeholder: string) => {
      const field = fieldNamed(placeholder.trim());
      asksOfCard ||= field !== undefined;
      return field === undefined ? whole : `{{${field}}}`;
    });
    if (!asksOfCard) return [];
    return { name: name.trim(), prompt_template: template, description: String(description ?? "") };
  });
  if (suggestions.length === 0) throw new Error("The model proposed no prompt that can be used");
  const reply = objects.find((object) => typeof object.reply === "string")?.reply;
  return { suggestions, reply: String(reply ?? "") };
}
