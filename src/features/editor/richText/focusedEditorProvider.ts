import { redoDepth, undoDepth } from "prosemirror-history";
import type { Node } from "prosemirror-model";
import type { EditorState } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import type { AnkiNoteField } from "../../../core/db/notetypes/AnkiNotetype";
import { atom } from "../../../core/state/atom";
import type { WrapName } from "./fieldSchema";

/** The focused text editor, for the toolbar above the keyboard. */
export interface FocusedEditor {
  readonly view: EditorView;
  readonly field: AnkiNoteField;
  readonly hasBlanks: boolean;
  readonly status: EditorStatus;
}

/** The formats at the cursor, and what the toolbar can do. */
export interface EditorStatus {
  readonly styles: readonly WrapName[];
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  /** The field has text, and no pictures, sounds, formulas or blocks. */
  readonly isPlainText: boolean;
}

export const focusedEditorProvider = atom<FocusedEditor | undefined>(undefined);

const styleNames = ["bold", "italic", "underline", "blank"] as const;

export function statusOf(state: EditorState): EditorStatus {
  const { selection, doc, storedMarks } = state;
  const marks = storedMarks ?? selection.$from.marks();
  return {
    styles: styleNames.filter((name) => {
      const type = state.schema.marks[name]!;
      return selection.empty
        ? type.isInSet(marks) !== undefined
        : doc.rangeHasMark(selection.from, selection.to, type);
    }),
    canUndo: undoDepth(state) > 0,
    canRedo: redoDepth(state) > 0,
    isPlainText: isPlainText(doc),
  };
}

export const isSameStatus = (one: EditorStatus, other: EditorStatus): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

function isPlainText({ childCount, firstChild: line }: Node): boolean {
  return (
    childCount === 1 &&
    line!.isTextblock &&
    line!.childCount > 0 &&
    line!.children.every((node) => node.isText || node.type.name === "break")
  );
}
