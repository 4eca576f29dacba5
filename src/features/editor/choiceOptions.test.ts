/*
 * Checks how option HTML is split into rows and written back, and how the answer's letters stay
 * tied to those rows. Most edits start from `readOptions`, pass through `withOption` or
 * `withoutOptions`, and end in `writeOptions`. The later tables cover answers given as letters or
 * words, including letters of rows that are still empty.
 */
import { describe, expect, it } from "vitest";
import {
  lettersToKeep,
  readChoiceAnswer,
  readMarkedOptions,
  readOptions,
  withOption,
  withoutOptions,
  writeOptions,
} from "./choiceOptions";

describe("the options of a choice question", () => {
  // Blank input gives four rows, other input at least two. A line without a label belongs to the
  // option above it, as "more of it" does, but if no labels are recognized, each line is an
  // option.
  it.each<[html: string, texts: string[]]>([
    ["", ["", "", "", ""]],
    ["A. 3<br>\nB. 4", ["3", "4"]],
    [
      '<div>A. <b>cat</b> <img src="c.png"></div><div>B. dog</div>C.',
      ['<b>cat</b> <img src="c.png">', "dog", ""],
    ],
    ["Ａ、苹果<br>ｂ）香蕉", ["苹果", "香蕉"]],
    ["A cat<br>B dog", ["cat", "dog"]],
    ["A cat<br>Two dogs", ["A cat", "Two dogs"]],
    ["A. one<br>more of it<br>B. two", ["one<br>more of it", "two"]],
    ["A. only one", ["only one", ""]],
  ])("parses %s, and writes the same text", (html, texts) => {
    const rows = readOptions(html);
    expect(rows.texts).toEqual(texts);
    // Only labelled input has a frame to reproduce. In "A. only one", the row added as padding is
    // not written, since the frame has a single lead.
    if (rows.frame) expect(writeOptions(rows)).toBe(html);
  });

  // The line break becomes a space, as it would otherwise start a third option. The frame keeps
  // the `div` tags and the newline between them.
  it("changes one option and keeps the others as they are", () => {
    const html = "<div>A. <b>cat</b></div>\n<div>B. dog</div>";
    expect(writeOptions(withOption(readOptions(html), 1, "fox<br>hound"))).toBe(
      html.replace("dog", "fox hound"),
    );
  });

  it("splits a pasted list into options, unless it would overwrite others", () => {
    const list = "A. 4<br>B. 7<br>C. 9";
    const rows = withOption(readOptions(""), 0, list);
    expect(rows.texts).toEqual(["4", "7", "9", ""]);
    // Rows 1 and 2 are now filled, so the list is not spread over them but joined into row 0.
    expect(withOption(rows, 0, list).texts).toEqual(["A. 4 B. 7 C. 9", "7", "9", ""]);
  });

  it("omits empty options at the end, and adjusts the answer when an option is removed", () => {
    const rows = withOption(withOption(readOptions(""), 0, "x"), 2, "z");
    expect(writeOptions(rows)).toBe("A. x<br>\nB. <br>\nC. z");
    // Rows 1 and 3 are empty and go. "z" moves from C to B, and the answer's C becomes B with it.
    const left = withoutOptions({ rows, answer: ["A", "C"] }, (text) => text === "");
    expect([writeOptions(left.rows), left.answer]).toEqual(["A. x<br>\nB. z", ["A", "B"]]);
  });

  // Letters come back in the order of the options, so "C, a" gives A before C. "D" gives nothing,
  // because there are only three options.
  it.each<[answer: string, letters: string[]]>([
    ["C, a", ["A", "C"]],
    ["dog", ["B"]],
    ["正确答案：B", ["B"]],
    ["bird", []],
    ["D", []],
  ])("finds the correct options in %s", (answer, letters) => {
    expect(readChoiceAnswer({ texts: ["cat", "dog", "fox"] }, answer)).toEqual(letters);
  });

  // "A,C" marks a third row that the field does not contain, so one is added. "F" must already
  // name an existing option here, or its letter would extend the list to six rows.
  it.each<[answer: string, count: number]>([
    ["A,C", 3],
    ["F", 2],
  ])("shows empty options that %s marks", (answer, count) => {
    expect(readMarkedOptions("A. True<br>B. False", answer).texts).toHaveLength(count);
  });

  // Letters are returned only if the answer names options before the edit and no longer names all
  // of them after it. `undefined` leaves the answer as it is, which also preserves the reason in
  // "B. It is in Italy."
  it.each<[answer: string, options: string[], letters: string[] | undefined]>([
    ["Pariss", ["Paris", "Rome"], ["A"]],
    ["Pariss", ["Pariss", "Roma"], undefined],
    ["答案：A", ["Paris", "Rome"], undefined],
    ["Pariss ", ["Paris", "Rome"], ["A"]],
    ["Pariss<br>Rome", ["Paris", "Rome"], ["A", "B"]],
    ["B. It is in Italy.", ["Paris is", "Rome"], undefined],
  ])("keeps the mark of %s when the options become %s", (answer, options, letters) => {
    expect(lettersToKeep(answer, { texts: ["Pariss", "Rome"] }, { texts: options })).toEqual(letters);
  });
});
