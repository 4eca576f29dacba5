import { EditorState, TextSelection } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import { expect, it } from "vitest";
import { readField } from "./readField";
import { typeBesideBlanks } from "./typeBesideBlanks";
import { writeField } from "./writeField";

/** Types these keys at a position in the document. "<" deletes a character. */
function press(text: string, place: number, keys: string): string {
  const doc = readField(text, { hasBlanks: true });
  const view = {
    state: EditorState.create({
      doc,
      plugins: [typeBesideBlanks],
      selection: TextSelection.create(doc, place),
    }),
    dispatch(tr: EditorState["tr"]) {
      view.state = view.state.apply(tr);
    },
  };
  for (const key of keys) {
    const { from } = view.state.selection;
    if (key === "<") {
      const marks = view.state.selection.$from.marks();
      view.dispatch(view.state.tr.delete(from - 1, from).ensureMarks(marks));
      continue;
    }
    const createTransaction = () => view.state.tr.insertText(key);
    const { handleTextInput } = typeBesideBlanks.props;
    if (
      !handleTextInput?.call(
        typeBesideBlanks,
        view as unknown as EditorView,
        from,
        from,
        key,
        createTransaction,
      )
    )
      view.dispatch(createTransaction());
  }
  return writeField(view.state.doc);
}

it.each<[what: string, text: string, place: number, keys: string, after: string]>([
  ["after it", "{{c1::Paris}}", 6, " is big", "{{c1::Paris}} is big"],
  ["after it, in Chinese", "{{c1::1949}}", 5, "年", "{{c1::1949}}年"],
  ["before it", "{{c1::Paris}} is", 1, "So ", "So {{c1::Paris}} is"],
  ["between two", "{{c1::两}}{{c2::个}}", 2, "三", "{{c1::两}}三{{c2::个}}"],
  ["after one within another", "{{c1::a {{c2::b}} c}}", 4, "!", "{{c1::a {{c2::b}}! c}}"],
  ["in its middle", "{{c1::Pais}}", 3, "r", "{{c1::Paris}}"],
  ["over its last letters", "{{c1::Pariz}}", 6, "<<is in", "{{c1::Paris}} in"],
  ["over a word after it", "{{c1::Paris}}a", 7, "<b", "{{c1::Paris}}b"],
  ["after a reading", "<ruby>猫<rt>ねこ</rt></ruby>", 4, "が", "<ruby>猫<rt>ねこ</rt></ruby>が"],
  ["after a small number", "H<sub>2</sub>", 3, "O", "H<sub>2</sub>O"],
  ["over a small number", "x<sup>2</sup>", 3, "<3+", "x<sup>3</sup>+"],
])("does not move the ends of a blank or a reading when typing %s", (_, text, place, keys, after) => {
  expect(press(text, place, keys)).toBe(after);
});
