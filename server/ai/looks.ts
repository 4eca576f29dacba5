import type * as v from "valibot";
import type { beautifyTemplate } from "../../src/core/net/contract/ai";
import { extractJsonObjects } from "../../src/core/text/extractJsonObjects";
import { validateTemplate } from "../../src/core/text/validateTemplate";
import type { Message } from "./modelService";

type Request = v.InferOutput<typeof beautifyTemplate.request>;
type Look = v.InferInput<typeof beautifyTemplate.data>;

const task = `You design flashcards for phones. The user describes one card template as JSON: its fields, the HTML of question \
and answer, a sample card.

Answer with JSON alone: {"qfmt": "…", "afmt": "…", "css": "…", "explanation": "…"}

- qfmt and afmt are the HTML of question and answer. Keep on each side what it shows now: the same {{fields}}, with the same filters \
such as {{cloze:…}}, {{type:…}}, {{hint:…}} and {{tts …}}, in the same sections {{#field}}…{{/field}}. The answer begins with \
{{FrontSide}} where it did before.
- css: each rule begins with .card, and with .card.nightMode for dark mode (one element has both classes). Easy to read at 360 px. Texts may be a word or a page long.
- Options to choose from (A. …, B. …) are drawn by the app itself, on its plain background below the design. Their field comes \
last in the question, with nothing around it, and the design is a box around the question, not a background of the whole card.
- No scripts, no pictures, nothing from the web, no fonts to load.
- explanation: one sentence for the learner about the design, in the language that "language" names.`;

export const lookMessages = ({ request_id: _, date: __, ...described }: Request): Message[] => [
  { role: "system", content: task },
  { role: "user", content: JSON.stringify(described) },
];

export function readLook(modelText: string, { field_names, current_qfmt, current_afmt }: Request): Look {
  const [template] = extractJsonObjects(modelText).filter(({ qfmt, afmt }) => qfmt && afmt);
  const {
    qfmt,
    afmt,
    css = "",
    explanation = "",
  } = Object.fromEntries(Object.entries(template ?? {}).map(([name, value]) => [name, String(value ?? "")]));
  if (!qfmt || !afmt) throw new Error("The model sent no template");
  const before = { qfmt: current_qfmt ?? "", afmt: current_afmt ?? "" };
  const problem = validateTemplate({ qfmt, afmt, fieldNames: field_names, before });
  if (problem) throw new Error(`The model sent a template that cannot be used: ${problem.kind}`);
  return { qfmt, afmt, css, explanation };
}
