/*
 * Tests changes to blanks as a round trip: stored text is read into a document, a transaction is
 * applied, and the document is written back and compared as text. A failure can therefore also
 * come from `readField` or `writeField`. No editor view is needed. Only the last table installs
 * `rememberBlanks`; without it, new numbers depend on the current text alone.
 */
import { EditorState, TextSelection } from "prosemirror-state";
import { expect, it } from "vitest";
import type { CardId } from "../../../core/db/ids";
import { takenNumbers } from "../CreateCardState";
import { changeBlank, findWords, rememberBlanks, toggleBlank, withoutAnswers } from "./blanks";
import { readField } from "./readField";
import { writeField } from "./writeField";

const open = (text: string) => EditorState.create({ doc: readField(text, { hasBlanks: true }) });

/** Slides from the first to the last of these words, as in the panel below the text. */
function slide(text: string, [first, last = first]: string[], isBlank: boolean): string {
  const state = open(text);
  const words = findWords(state.doc);
  // The range goes from the first match of one word to the last match of the other, so a single
  // word that occurs twice would cover everything between.
  const from = words.find((word) => word.text === first)!.from;
  const to = words.findLast((word) => word.text === last)!.to;
  return writeField(state.apply(changeBlank(state, { from, to }, isBlank)).doc);
}

// A new blank takes the lowest unused number, wherever it stands: 3 beside `c1` and `c2`, but 1
// beside `c4`. In "the middle of a blank", removing "b" also frees the spaces around it; "a" keeps
// 1, and the cut-off "c" gets 2.
it.each<[what: string, text: string, words: string[], isBlank: boolean, after: string]>([
  ["a new blank", "a word", ["word"], true, "a {{c1::word}}"],
  [
    "a blank before others",
    "x {{c1::Paris}} {{c2::Rome}}",
    ["x"],
    true,
    "{{c3::x}} {{c1::Paris}} {{c2::Rome}}",
  ],
  [
    "a blank with colons, which must not start a hint",
    "a std::map",
    ["std", "map"],
    true,
    "a {{c1::std:&#58;map}}",
  ],
  ["a blank with braces", "{ {a} b }", ["{", "}"], true, "{{c1::{ {a} b }}}"],
  ["a blank with the closing brace of an earlier one", "{ a }", ["a", "}"], true, "{ {{c1::a &#125;}}"],
  ["a blank with two closing braces", "{a {b}}", ["{", "}"], true, "{{c1::{a {b}&#125;}}"],
  [
    "a blank with a formula that ends in two braces",
    "is [inline]\\frac{a}{b_{1}}[/inline] now",
    ["is", "now"],
    true,
    "{{c1::is [inline]\\frac{a}{b_{1} }[/inline] now}}",
  ],
  ["a blank next to another", "{{c1::两}}个", ["个"], true, "{{c1::两}}{{c2::个}}"],
  ["a removed blank", "{{c1::Paris}} {{c2::Rome}}", ["Paris"], false, "Paris {{c2::Rome}}"],
  [
    "two merged blanks",
    "{{c2::Paris::city}} and {{c1::Rome}}",
    ["and", "Rome"],
    true,
    "{{c2::Paris::city}} {{c1::and Rome}}",
  ],
  ["a word beside half a word", "un{{c4::happy}} man", ["man"], true, "un{{c4::happy}} {{c1::man}}"],
  ["the middle of a blank", "{{c1::a b c}}", ["b"], false, "{{c1::a}} b {{c2::c}}"],
  ["the last word of a blank", "x {{c1::a b::hint}}", ["b"], false, "x {{c1::a::hint}} b"],
  ["bold text", "<b>one two</b> three", ["two", "three"], true, "<b>one </b>{{c1::<b>two</b> three}}"],
  [
    "lines of a list",
    "<ul><li>one</li><li>two</li></ul>",
    ["two"],
    true,
    "<ul><li>one</li><li>{{c1::two}}</li></ul>",
  ],
])("changes blanks without renumbering the others: %s", (_, text, words, isBlank, after) => {
  expect(slide(text, words, isBlank)).toBe(after);
});

it("removes a blank word by word, also over a line break", () => {
  // Removing "b" first cuts the blank in two, so "c" becomes a blank of its own. The line break
  // counts as a space and is freed with "b"; otherwise, a blank with nothing but the break could
  // remain.
  let text = "x {{c1::a b<br>c::hint}}";
  for (const word of ["b", "a", "c"]) text = slide(text, [word], false);
  expect(text).toBe("x a b<br>c");
});

it("turns the word at the cursor into a blank and back", () => {
  // `place` is a document position, and the braces of a blank take up none. So 6 is behind the "t"
  // of "two" in both texts.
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

// The hint "land" disappears together with its answer.
it("hides the answers in text that is read aloud", () => {
  expect(withoutAnswers(open("{{c1::Paris}} is in <b>{{c2::France::land}}</b>.")).textContent).toBe(
    "… is in ….",
  );
});

/**
 * `ord` counts from 0, so these cards belong to `c1` and `c2`. That is why a new blank can get
 * `c3` although the stored text contains only `c1`.
 */
const cards = [0, 1].map((ord) => ({ id: ord as CardId, ord }));

// `stored` is what the cards were made from, `text` what the editor holds now. "Rome" gets `c2`
// and its hint back because that blank is gone from the text. On a shared card, `c1` may be reused
// since "Paris" is unchanged. While the blank "Rome" still exists, a second "Rome" counts as new.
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
])("never moves a card's schedule to another question: %s", (_, stored, text, word, after) => {
  const state = EditorState.create({
    doc: open(text).doc,
    plugins: [rememberBlanks(stored, takenNumbers({ fields: [stored], cards }))],
  });
  // Takes the last match, which in "{{c1::Rome}} is Rome" is the word outside of the blank.
  const place = findWords(state.doc).findLast((each) => each.text === word)!;
  expect(writeField(state.apply(changeBlank(state, place, true)).doc)).toBe(after);
});
