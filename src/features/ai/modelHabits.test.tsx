import { renderToStaticMarkup } from "react-dom/server";
import { afterAll, beforeAll, expect, it } from "vitest";
import { modelHabits, startModel, type Task } from "../../../e2e/modelHabits";
import { endAtLimit } from "../../../server/ai/answers";
import { readCards } from "../../../server/ai/cards";
import { readLook } from "../../../server/ai/looks";
import { modelService } from "../../../server/ai/modelService";
import { readSuggestions } from "../../../server/ai/suggestions";
import { type DeckId, defaultDeckId } from "../../core/db/ids";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import { decodeEntities } from "../../core/text/html";
import { stripThinking } from "../../core/text/stripThinking";
import { AnswerText } from "./AnswerText";
import { listFromCards } from "./cards/AiCardDraft";
import { draftNote } from "./cards/draftNote";
import { parseExpansionSections } from "./expansionSections";

let service: Awaited<ReturnType<typeof startModel>>;
beforeAll(async () => {
  service = await startModel();
});
afterAll(() => service.stop());

const systemMessages: Record<Task, string> = {
  answer: "Explain",
  cards: '{"cards"',
  prompts: '{"suggestions"',
  look: '{"qfmt"',
};

/** Returns the text on the screen, line by line. */
const readable = (text: string) =>
  decodeEntities(
    renderToStaticMarkup(<AnswerText>{text}</AnswerText>)
      .replace(/<\/t[dh]><t[dh]>/g, " | ")
      .replace(/<li>/g, "- ")
      .replace(/<br\/?>|<\/(?:p|h\d|li|tr|div|code)>/g, "\n")
      .replace(/<[^>]+>/g, ""),
  )
    .replace(/[ \u00a0\u200a]+$/gm, "")
    .replace(/\n+/g, "\n")
    .replaceAll("\u200a", " ")
    .trim();

const readScreen = (answer: string) =>
  parseExpansionSections(answer)
    .flatMap(({ text, options = [], explanation }) => [
      ...(text.trim() ? [readable(text)] : []),
      ...options.map(({ label, text, isCorrect }) => `[${isCorrect ? "x" : " "}] ${label} ${text}`),
      ...(explanation ? [`(later: ${readable(explanation).replaceAll("\n", " ")})`] : []),
    ])
    .join("\n");

const notetypes = buildStockNotetypes("en");
const deck = { id: defaultDeckId as DeckId, name: "Default" };

function readCardFields(written: string) {
  const request = {
    request_id: "request-1",
    scene_code: "mixed",
    source_content: "…",
    card_count: 5,
    notetypes: [],
  };
  const drafts = listFromCards(readCards(written, request), { notetypes, now: 1 });
  return drafts
    .map((draft) =>
      draftNote(draft, { notetypes, deck })
        .fields.join(" | ")
        .replace(/<br>\n?/g, " / ")
        .trim(),
    )
    .join("\n");
}

const readers: Record<Task, (written: string) => string> = {
  answer: readScreen,
  cards: readCardFields,
  prompts: (written) =>
    readSuggestions(written, { fields: [{ name: "Word" }, { name: "Meaning" }] })
      .suggestions!.map(({ name, prompt_template }) => `${name}: ${prompt_template}`)
      .join("\n"),
  look: (written) => {
    const request = { request_id: "request-1", notetype_name: "Words", field_names: ["Word", "Meaning"] };
    return Object.values(readLook(written, request)).join("\n");
  },
};

it.each(modelHabits)("$task: $habit", async ({ task, habit, result }) => {
  const model = modelService({ url: service.url, key: undefined, model: "m" });
  let written = "";
  let isAtLimit = false;
  const onLimit = () => {
    isAtLimit = true;
  };
  const messages = [
    { role: "system", content: systemMessages[task] },
    { role: "user", content: `[${habit}]` },
  ] as const;
  for await (const piece of model(messages, { signal: new AbortController().signal, onLimit }))
    written += piece;
  const text = stripThinking(written);
  const answer = isAtLimit && task === "answer" ? text + endAtLimit(text, "en") : text;
  if (result.startsWith("nothing")) expect(() => readers[task](answer)).toThrow();
  else expect(readers[task](answer)).toBe(result);
});

it("hides the answer to a quiz while the text is still growing", () => {
  const quizzes = modelHabits.filter(({ task, result }) => task === "answer" && result.includes("[x]"));
  for (const { answer } of quizzes)
    for (let length = 1; length <= answer.length; length += 1) {
      const texts = parseExpansionSections(answer.slice(0, length)).map(({ text }) => text);
      expect(texts.join("\n")).not.toMatch(/(?:答案|故选|[Aa]nswers?)[\s*:：】]*(?:1\. )?\(?[A-D](?![a-z])/);
    }
});
