import { baseKeymap, chainCommands, toggleMark } from "prosemirror-commands";
import { history, redo, undo } from "prosemirror-history";
import { keymap } from "prosemirror-keymap";
import { type Mark, type Node, Slice } from "prosemirror-model";
import {
  type Command,
  EditorState,
  type Plugin,
  type Selection,
  TextSelection,
  type Transaction,
} from "prosemirror-state";
import { EditorView, type NodeView } from "prosemirror-view";
import { joinSpeech } from "../../../core/text/joinSpeech";
import { withoutAnswers } from "./blanks";
import { breakLine, joinLines } from "./fieldCommands";
import { fieldSchema } from "./fieldSchema";
import { readField } from "./readField";
import { typeBesideBlanks } from "./typeBesideBlanks";
import { focusFieldTools, toolsKey } from "./useFieldTools";
import { encodeText, writeField } from "./writeField";

/** A piece of the document that React draws, in the element that the editor keeps for it. */
export interface PiecePlace {
  readonly element: HTMLElement;
  readonly source: string;
  /** Where it stands now. */
  readonly position: () => number | undefined;
}

export interface FieldViewOptions {
  readonly value: string;
  /** As an earlier view of the same field left it, with cursor and history. */
  readonly state?: EditorState;
  readonly hasBlanks: boolean;
  /** What else the editor is to know or do. */
  readonly plugins?: readonly Plugin[];
  /** Of the element to write in, looked at anew after each change. */
  readonly attributes: () => Record<string, string>;
  /** In place of a new line. */
  readonly onEnter?: () => boolean;
  readonly onPieces: (pieces: readonly PiecePlace[]) => void;
  /** After every change of text or selection. */
  readonly onUpdate: (view: EditorView, hasChanged: boolean) => void;
}

const { bold, italic, underline } = fieldSchema.marks;

/** The element in which a field is written. */
export function createFieldView(place: HTMLElement, options: FieldViewOptions): EditorView {
  const { hasBlanks, onPieces, onUpdate } = options;
  let pieces: readonly PiecePlace[] = [];
  const changePieces = (next: readonly PiecePlace[]) => {
    pieces = next;
    onPieces(next);
  };
  const enter: Command = () => options.onEnter?.() ?? false;
  const plugins: Plugin[] = [
    history({ newGroupDelay: 700 }),
    keymap({
      Enter: chainCommands(enter, breakLine),
      "Shift-Enter": breakLine,
      Backspace: joinLines,
      "Mod-z": undo,
      "Shift-Mod-z": redo,
      "Mod-y": redo,
      "Mod-b": toggleMark(bold),
      "Mod-i": toggleMark(italic),
      "Mod-u": toggleMark(underline),
      [toolsKey.pressed]: focusFieldTools,
    }),
    keymap(baseKeymap),
    ...(hasBlanks ? [typeBesideBlanks] : []),
    ...(options.plugins ?? []),
  ];
  const view = new EditorView(
    { mount: place },
    {
      state: options.state ?? EditorState.create({ doc: readField(options.value, { hasBlanks }), plugins }),
      attributes: (state) => ({
        ...options.attributes(),
        ...(isEmpty(state.doc) && { "data-empty": "" }),
      }),
      dispatchTransaction(transaction) {
        view.updateState(view.state.apply(transaction));
        onUpdate(view, transaction.docChanged);
      },
      nodeViews: {
        piece: (node, _, position) => {
          const element = document.createElement("span");
          const piece = { element, source: node.attrs.source as string, position };
          changePieces([...pieces, piece]);
          return {
            dom: element,
            stopEvent: (event) => event.type !== "dragstart" && event.target !== element,
            ignoreMutation: () => true,
            destroy: () => changePieces(pieces.filter((each) => each !== piece)),
          } satisfies NodeView;
        },
      },
      // From another app, only words come in. A copy of a field's own text carries its markup along.
      handlePaste(view, event) {
        if (event.clipboardData?.getData("text/html").includes("data-pm-slice")) return false;
        const text = event.clipboardData?.getData("text/plain");
        if (!text) return false;
        view.dispatch(putIn(view.state, sliceOf(text)));
        return true;
      },
      clipboardTextSerializer: ({ content }) =>
        content.textBetween(0, content.size, "\n", ({ type, attrs }) =>
          type.name === "break" ? "\n" : attrs.source,
        ),
    },
  );
  return view;
}

const isEmpty = (doc: Node) => doc.childCount === 1 && doc.firstChild!.isTextblock && doc.content.size === 2;

/** Plain text, as the learner would have typed it. */
function sliceOf(text: string): Slice {
  const html = encodeText(text.replace(/\r\n?/g, "\n").replace(/\n$/, "")).replaceAll("\n", "<br>");
  const doc = readField(html);
  return new Slice(doc.content, 1, 1);
}

/** Puts another text into the editor, as if it had been opened with it. */
export function replaceFieldText(view: EditorView, value: string, hasBlanks: boolean) {
  const { plugins } = view.state;
  view.updateState(EditorState.create({ doc: readField(value, { hasBlanks }), plugins }));
}

/** The views that took the place of others. */
const successors = new WeakMap<EditorView, EditorView>();

export const replaceView = (old: EditorView, view: EditorView) => successors.set(old, view);

/**
 * A page that covers the form, such as the camera, takes its views down; when the form is seen again, they are made
 * anew. Whoever held one before the page was opened gets the one that is there now.
 */
export async function viewAfterReturn(view: EditorView): Promise<EditorView> {
  for (let frame = 0; view.isDestroyed && frame < 120; frame++) {
    const next = successors.get(view);
    if (next) return viewAfterReturn(next);
    await new Promise(requestAnimationFrame);
  }
  return view;
}

/** The formatting, and the blank, that the cursor stands in or that holds all selected words. */
function marksAround({ $from, $to, empty }: Selection): Mark[] {
  const [first, last] = empty ? [$from.nodeBefore, $from.nodeAfter] : [$from.nodeAfter, $to.nodeBefore];
  const isShared = (mark: Mark) => mark.type !== fieldSchema.marks.written && mark.isInSet(last?.marks ?? []);
  return first?.marks.filter(isShared) ?? [];
}

/** In place of what is selected, and looking like it. */
function putIn(
  state: EditorState,
  slice: Slice,
  marks: readonly Mark[] = marksAround(state.selection),
): Transaction {
  const { tr, selection } = state;
  tr.replaceSelection(slice);
  for (const mark of marks) tr.addMark(selection.from, tr.selection.from, mark);
  return tr.scrollIntoView();
}

/** Puts a piece of a field at the cursor, and the cursor behind it. */
export function insertFieldText(view: EditorView, text: string, marks?: readonly Mark[]) {
  view.dispatch(putIn(view.state, new Slice(readField(text).content, 1, 1), marks));
  view.focus();
}

/** What the learner had selected stays. The sound of an answer is part of the answer. */
export function insertBehindSelection(view: EditorView, text: string) {
  const { tr, doc, selection } = view.state;
  const marks = marksAround(selection);
  view.dispatch(tr.setSelection(TextSelection.create(doc, selection.to)));
  insertFieldText(view, text, marks);
}

export function moveToEnd(view: EditorView) {
  const { tr, doc } = view.state;
  view.dispatch(tr.setSelection(TextSelection.atEnd(doc)));
}

/** Puts what was said in place of the selected words, or at the cursor, apart from the words around it. */
export function insertSpeech(view: EditorView, said: string) {
  const { doc, selection } = view.state;
  const { $from, $to } = selection;
  const before = doc.textBetween($from.start(), $from.pos, "\n", "\n");
  const after = doc.textBetween($to.pos, $to.end(), "\n", "\n");
  const whole = joinSpeech(joinSpeech(before, said), after);
  const text = whole.slice(before.length, whole.length - after.length);
  view.dispatch(putIn(view.state, sliceOf(text)));
  view.focus();
}

/** The selected words, or else those of the whole text, but for what its card is to ask. */
export function selectedWords({ state }: EditorView): string {
  const { doc, selection } = state;
  if (!selection.empty) return doc.textBetween(selection.from, selection.to, "\n").trim();
  const asked = withoutAnswers(state);
  return asked.textBetween(0, asked.content.size, "\n").trim();
}

/** Leaves only some words of the whole text. */
export function replaceFieldWords(view: EditorView, text: string) {
  const { tr, doc } = view.state;
  view.dispatch(tr.replace(0, doc.content.size, new Slice(sliceOf(text).content, 0, 0)));
  view.focus();
}

export const fieldTextOf = (view: EditorView): string => writeField(view.state.doc);
