import { type Command, EditorState, TextSelection } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import { expect, it } from "vitest";
import { insertFieldText } from "./createFieldView";
import { breakLine, joinLines } from "./fieldCommands";
import { readField } from "./readField";
import { writeField } from "./writeField";

/** Runs a command with the cursor at "|", and returns the new text. */
function press(command: Command, text: string): string {
  const doc = readField(text, { hasBlanks: true });
  let place = 0;
  doc.descendants((node, position) => {
    const index = node.text?.indexOf("|") ?? -1;
    if (index >= 0) place = position + index;
  });
  const state = EditorState.create({ doc });
  const tr = state.tr.delete(place, place + 1);
  let next = state.apply(tr.setSelection(TextSelection.create(tr.doc, place)));
  command(next, (change) => {
    next = next.apply(change);
  });
  return writeField(next.doc);
}

it.each([
  ["ends a line", "one|two", "one<br>two"],
  ["ends a line after a blank", "<b>{{c1::one|}}</b>", "<b>{{c1::one}}<br></b>"],
  ["starts the next item of a list", "<ul><li>one|two</li></ul>", "<ul><li>one</li><li>two</li></ul>"],
  ["ends a list after an empty item", "<ul><li>one</li><li>|</li></ul>", "<ul><li>one</li></ul>"],
  ["ends a list of one empty item", "a<ul><li>|</li></ul>", "a<br>"],
])("Enter %s", (_, text, after) => {
  expect(press(breakLine, text)).toBe(after);
});

it.each([
  ["joins a paragraph with the line before", "one<div>|two</div><div>three</div>", "onetwo<div>three</div>"],
  ["joins two items", "<ul><li>one</li><li>|two</li></ul>", "<ul><li>onetwo</li></ul>"],
  [
    "does not join table cells",
    "<table><tr><td>one</td><td>|two</td></tr></table>",
    "<table><tr><td>one</td><td>two</td></tr></table>",
  ],
])("deleting at the start of a line %s", (_, text, after) => {
  expect(press(joinLines, text)).toBe(after);
});

it.each([
  ["continues bold text", "<b>Energy: |</b>", "<b>Energy: \\(E\\)</b>"],
  ["does not become part of a blank before it", "{{c1::Energy|}}", "{{c1::Energy}}\\(E\\)"],
])("an inserted formula %s", (_, text, after) => {
  const insert: Command = (state, dispatch) => {
    insertFieldText({ state, dispatch, focus() {} } as unknown as EditorView, "\\(E\\)");
    return true;
  };
  expect(press(insert, text)).toBe(after);
});
