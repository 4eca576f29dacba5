import { expect, it } from "vitest";
import { markdownBlocks } from "./markdownBlocks";

it.each([
  ["paragraphs", ["One\ntwo\n", "three"]],
  ["a list with empty lines and an indented paragraph", ["1. a\n\n   more\n\n2. b\n", "after"]],
  ["code with empty lines", ["```js\nlet a\n\nlet b\n```\n", "after"]],
  ["a formula of several lines", ["$$\na\n\nb\n$$\n", "$$c$$\n", "after"]],
  ["a table", ["| a |\n|---|\n| 1 |\n", "after"]],
  ["empty lines at the start", ["\n\nOne\n", "two"]],
  ["nothing", [""]],
])("does not split %s", (_what, blocks) => {
  expect(markdownBlocks(blocks.join("\n"))).toEqual(blocks);
});
