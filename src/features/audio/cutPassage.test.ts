/*
 * Checks where `cutPassage` splits a text, and which neighbours it joins again. The table runs
 * with a limit of 20 characters and uses `Intl.Segmenter` where the runtime has it. The last test
 * hides the segmenter to reach the split by punctuation and spaces.
 */
import { expect, it, vi } from "vitest";
import { cutPassage } from "./cutPassage";

const cut = (text: string, maxLength: number, lang?: string) =>
  cutPassage({ text, lang }, maxLength).map((piece) => piece.text);

it.each<[string, string, string[], string?]>([
  ["short sentences together", "One. Two. Three is longer.", ["One. Two.", "Three is longer."]],
  ["a long sentence at a comma", "When it rains, I stay at home.", ["When it rains,", "I stay at home."]],
  [
    "Chinese as well",
    "遗忘立即开始，而且先快后慢。所以要复习，越早越好，每天一点。",
    ["遗忘立即开始，而且先快后慢。", "所以要复习，越早越好，每天一点。"],
  ],
  ["a clause between words", "one two three four five six seven", ["one two three four", "five six seven"]],
  ["a text without words", "a".repeat(45), ["a".repeat(20), "a".repeat(20), "a".repeat(5)]],
  ["a text, and drops what cannot be spoken", "–––––––––––––––––––\n🍎", ["🍎"]],
  ["where the language changes", "苹果。An apple. 2.", ["苹果。", "An apple. 2."]],
  ["not after an option's letter", "Which? A. An apple B. A pear", ["Which? A. An apple", "B. A pear"]],
  ["not after an abbreviation", "苹果\nadj. 小的", ["苹果 adj. 小的"]],
  ["not there if the passage has a language", "苹果。An apple.", ["苹果。An apple."], "zh_CN"],
])("splits %s", (_, text, pieces, lang) => {
  // The limit counts the spaces between sentences: "One. " and "Two. " make 10, and 16 more for
  // "Three is longer." would exceed 20, so a new piece starts.
  expect(cut(text, 20, lang)).toEqual(pieces);
});

it("splits texts in browsers without `Intl.Segmenter`, too", () => {
  // The other members of `Intl` stay reachable through the prototype. `cutPassage` looks up
  // `Segmenter` on each call, so the stub works after the import.
  vi.stubGlobal("Intl", Object.create(Intl, { Segmenter: { value: undefined } }));
  expect(cut("One. Two. Three is longer.", 20)).toEqual(["One. Two.", "Three is longer."]);
  expect(cut("one two three four five", 20)).toEqual(["one two three four", "five"]);
  expect(cut("遗忘立即开始。所以要复习。", 10)).toEqual(["遗忘立即开始。", "所以要复习。"]);
  vi.unstubAllGlobals();
});
