import { expect, it } from "vitest";
import type { NotetypeId } from "../../../core/db/ids";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { addTestCards } from "../../schedule/addTestCards";
import { AiPromptRepository, blankPrompt } from "./AiPromptRepository";
import { saveProposals, toProposal } from "./proposals";
import { keepSuggestion, type PromptSuggestion, starterPrompts, storeSuggestions } from "./suggestedPrompts";

const notetypeId: NotetypeId = stockNotetypeForKind(StockKind.basic).id;
const own = { ...blankPrompt, targetId: `${notetypeId}` };

const createSuggestion = (name: string): PromptSuggestion => ({
  name,
  promptTemplate: `${name}: {{Front}}`,
  type: "single",
  tone: "amber",
  description: "",
});

async function openCollection() {
  const database = await openTestCollection();
  const write = database.runInDatabaseTransaction.bind(database);
  const suggest = (language: "zh" | "en", ...names: string[]) =>
    write((transaction) =>
      storeSuggestions(transaction, {
        notetypeId,
        language,
        suggestions: names.map(createSuggestion),
        now: 0,
      }),
    );
  const readNames = async () =>
    (await AiPromptRepository.getPrompts(database)).map(({ name, isSuggested }) =>
      isSuggested ? `${name}?` : name,
    );
  return { database, write, suggest, readNames };
}

it("replaces all suggestions of a language, but not by an empty list", async () => {
  const { suggest, readNames } = await openCollection();
  await suggest("en", "Explain", "Example", "Quiz");
  await suggest("zh", "讲解");
  await suggest("en", "Story");
  await suggest("en");
  expect(await readNames()).toEqual(["讲解?", "Story?"]);
});

it("uses the text of cloze notes in built-in prompts, also if another program has tagged the fields", () => {
  const cloze = stockNotetypeForKind(StockKind.cloze);
  const numbered = { ...cloze, flds: cloze.flds.map((field) => ({ ...field, tag: field.ord })) };
  expect(starterPrompts(numbered, "en")[0]!.promptTemplate).toContain("Text: {{Text}}");
});

it("keeps the answers when a suggested prompt becomes the learner's own", async () => {
  const { database, write } = await openCollection();
  await addTestCards(database, [{}]);
  await write((transaction) =>
    transaction.runStatement(
      `INSERT INTO note_ai_expansions (note_id, prompt_id, prompt_name, content, created_at, updated_at)
       VALUES (1, 'draft_Explain', 'Explain', 'paid for', 0, 0)`,
    ),
  );
  await write((transaction) =>
    keepSuggestion(transaction, {
      prompt: { ...own, id: "mine", name: "Explain" },
      notetypeId,
      formerName: "Explain",
      now: 0,
    }),
  );
  const answers = await database.runSelect("SELECT prompt_id, content FROM note_ai_expansions");
  expect(answers).toEqual([{ prompt_id: "mine", content: "paid for" }]);
});

it("saves suggestions after the learner's prompts, and an edited one only once", async () => {
  const { database, write, suggest, readNames } = await openCollection();
  await suggest("en", "Never taken");
  const adjusted = { ...own, id: "77", name: "Shorter", promptTemplate: "short", showPosition: "back" };
  for (const prompt of [{ ...own, id: "1", name: "First" }, adjusted])
    await write((transaction) => AiPromptRepository.savePrompt(transaction, { ...prompt, now: 0 }));
  const proposals = [
    {
      ...toProposal(createSuggestion("Explain")),
      name: "Shorter",
      promptTemplate: "short",
      savedPrompt: adjusted,
    },
    toProposal(createSuggestion("Quiz")),
  ];
  await write((transaction) => saveProposals(transaction, { notetypeId, proposals, now: 5 }));
  await write((transaction) =>
    AiPromptRepository.savePrompt(transaction, { ...own, id: "2", name: "Last", now: 6 }),
  );
  expect(await readNames()).toEqual(["First", "Shorter", "Quiz", "Last"]);
  const saved = await AiPromptRepository.getPrompts(database);
  expect(saved.map(({ showPosition }) => showPosition)).toEqual(["none", "back", "both", "none"]);
});
