import { expect, it } from "vitest";
import { fillPromptPlaceholders } from "./fillPromptPlaceholders";

const cloze = new Map([
  ["Text", "Leaves make sugar"],
  ["Back Extra", ""],
  ["Front", "Leaves make sugar"],
  ["Back", ""],
]);

it.each([
  ["Tell it as a story", "Tell it as a story\nLeaves make sugar"],
  ["Explain: {{Back}}", "Explain: \nLeaves make sugar"],
  ["Explain: {{Front}}{{Back}}", "Explain: Leaves make sugar"],
])("asks %j about the card", (template, question) =>
  expect(fillPromptPlaceholders(template, cloze)).toBe(question),
);
