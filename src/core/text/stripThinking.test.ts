import { expect, it } from "vitest";
import { stripThinking } from "./stripThinking";

it.each([
  ["<think>\nhm\n</think>\n\nYes", "Yes"],
  ["Okay, the user wants a word.\n</think>\n\nYes", "Yes"],
  ["<thinking>still at it", ""],
  ["`<think>` begins a thought, `</think>` ends it", "`<think>` begins a thought, `</think>` ends it"],
])("strips the thinking from %j", (written, answer) => {
  expect(stripThinking(written)).toBe(answer);
});
