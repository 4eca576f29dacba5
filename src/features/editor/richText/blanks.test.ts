import { EditorState, TextSelection } from "prosemirror-state";
import { expect, it } from "vitest";
import type { CardId } from "../../../core/db/ids";
import { takenNumbers } from "../CreateCardState";
import { changeBlank, findWords, rememberBlanks, toggleBlank, withoutAnswers } from "./blanks";
import { readField } from "./readField";
import { writeField } from "./writeField";

const open = (text: string) => EditorState.create({ doc: readField(text, { hasBlanks: true }) });

/** What the learner slides over, from the first to the last of these words. */
function slide(text: string, [first, last = first]: string[], isBlank: boolean): string {
  const state = open(text);
  const words = findWords(state.doc);
  const from = words.find((word) => word.text === first)!.from;
  const to = words.findLast((word) => word.text === last)!.to;
  return writeField(state.apply(changeBlank(state, { from, to }, isBlank)).doc);
}

it.each<[what: string, text: string, words: string[], isBlank: boolean, after: string]>([
  ["a new one", "a word", ["word"], true, "a {{c1::word}}"],
  [
    "one in front of others",
    "x {{c1::Paris}} {{c2::Rome}}",
    ["x"],
    true,
    "{{c3::x}} {{c1::Paris}} {{c2::Rome}}",
  ],
  ["one with colons, which begin no hint", "a std::map", ["std", "map"], true, "a {{c1::std:&#58;map}}"],
  ["one with braces", "{ {a} b }", ["{", "}"], true, "{{c1::{ {a} b }}}"],
  ["one that ends in a brace from before it", "{ a }", ["a", "}"], true, "{ {{c1::a &#125;}}"],
  ["one beside another", "{{c1::两}}个", ["个"], true, "{{c1::两}}{{c2::个}}"],
  ["one taken away", "{{c1::Paris}} {{c2::Rome}}", ["Paris"], false, "Paris {{c2::Rome}}"],
  [
    "two made one",
    "{{c2::Paris::city}} and {{c1::Rome}}",
    ["and", "Rome"],
    true,
    "{{c2::Paris::city}} {{c1::and Rome}}",
  ],
  ["half a word", "un{{c4::happy}} man", ["man"], true, "un{{c4::happy}} {{c1::man}}"],
  ["the middle of one", "{{c1::a b c}}", ["b"], false, "{{c1::a }}b{{c2:: c}}"],
  ["bold text", "<b>one two</b> three", ["two", "three"], true, "<b>one </b>{{c1::<b>two</b> three}}"],
  [
    "lines of a list",
    "<ul><li>one</li><li>two</li></ul>",
    ["two"],
    true,
    "<ul><li>one</li><li>{{c1::two}}</li></ul>",
  ],
])("changes blanks and leaves the others their numbers: %s", (_, text, words, isBlank, after) => {
  expect(slide(text, words, isBlank)).toBe(after);
});

it("makes a blank of the word at the cursor, and gives it back", () => {
  const at = (text: string, place: number) => {
    const state = open(text);
    const here = state.apply(state.tr.setSelection(TextSelection.create(state.doc, place)));
    const change = toggleBlank(here);
    return change && writeField(here.apply(change).doc);
  };
  expect(at("one two", 6)).toBe("one {{c1::two}}");
  expect(at("one {{c1::two}}", 6)).toBe("one two");
  expect(at("", 1)).toBeUndefined();
});

it("tells no answer to whoever has the text read aloud", () => {
  expect(withoutAnswers(open("{{c1::Paris}} is in <b>{{c2::France::land}}</b>.")).textContent).toBe(
    "… is in ….",
  );
});

const cards = [0, 1].map((ord) => ({ id: ord as CardId, ord }));

it.each<[what: string, stored: string, text: string, word: string, after: string]>([
  [
    "another word",
    "{{c1::Paris}} {{c2::Rome}}, big",
    "{{c1::Paris}} Rome, big",
    "big",
    "{{c1::Paris}} Rome, {{c3::big}}",
  ],
  ["the same word", "{{c1::Paris}} {{c2::Rome::city}}", "Paris Rome", "Rome", "Paris {{c2::Rome::city}}"],
  [
    "one of two on a card",
    "{{c1::Paris}} {{c1::Rome}}",
    "{{c1::Paris}} Rome",
    "Rome",
    "{{c1::Paris}} {{c1::Rome}}",
  ],
  [
    "the same word elsewhere",
    "{{c1::Rome}} is Rome",
    "{{c1::Rome}} is Rome",
    "Rome",
    "{{c1::Rome}} is {{c3::Rome}}",
  ],
  ["the first of a note", "big", "big", "big", "{{c1::big}}"],
])("gives a card with its schedule to no other question: %s", (_, stored, text, word, after) => {
  const state = EditorState.create({
    doc: open(text).doc,
    plugins: [rememberBlanks(stored, takenNumbers({ fields: [stored], cards }))],
  });
  const place = findWords(state.doc).findLast((each) => each.text === word)!;
  expect(writeField(state.apply(changeBlank(state, place, true)).doc)).toBe(after);
});
