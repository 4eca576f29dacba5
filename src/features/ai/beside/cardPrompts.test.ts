import { expect, it } from "vitest";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { type AiPrompt, blankPrompt } from "../prompts/AiPromptRepository";
import { cardPrompts, visibleCardPrompts } from "./cardPrompts";

const notetype = stockNotetypeForKind(StockKind.basic);

const createPrompt = (name: string, parts: Partial<AiPrompt> = {}): AiPrompt => ({
  ...blankPrompt,
  id: name,
  name,
  promptTemplate: "{{Front}}",
  sortOrder: 0,
  createdAt: 0,
  updatedAt: 0,
  ...parts,
});
const suggestPrompt = (name: string, id: string) => createPrompt(name, { id, isSuggested: true });

const front = createPrompt("of the front", { showPosition: "front" });
const both = createPrompt("of both", { showPosition: "both" });
const nowhere = createPrompt("of neither");
const blank = createPrompt("blank", { promptTemplate: " " });
const proposals = [
  suggestPrompt("讲解", "suggested_1_0"),
  suggestPrompt("Explain", "suggested_1_en-US_0"),
  suggestPrompt("Explain", "suggested_1_en-US_1"),
  suggestPrompt("Story", "suggested_1_en-US_2"),
];

const starters = ["Explain", "Example", "Quiz me"];

it.each([
  ["the learner's prompts for that side", [front, both, nowhere], ["of the front", "of both"], ["of both"]],
  [
    "built-in prompts beside few own ones, and on the back also those for neither side",
    [createPrompt("Explain")],
    ["Example", "Quiz me"],
    ["Explain", "Example", "Quiz me"],
  ],
  [
    "suggested prompts in the app's language",
    [blank, ...proposals],
    ["Explain", "Story"],
    ["Explain", "Story"],
  ],
  ["the built-in prompts if there are no others", [], starters, starters],
])("offers on each side %s", (_what, stored, onFront, onBack) => {
  const offered = cardPrompts(stored, { notetype, language: "en" });
  const names = (isBack: boolean) => visibleCardPrompts(offered, isBack).map(({ name }) => name);
  expect([names(false), names(true)]).toEqual([onFront, onBack]);
});
