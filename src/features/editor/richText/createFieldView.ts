import { baseKeymap, chainCommands, toggleMark } from "prosemirror-commands";
import { history, redo, undo } from "prosemirror-history";
import { keymap } from "prosemirror-keymap";
import { DOMParser, type Mark, type Node, Slice } from "prosemirror-model";
import { type Command, EditorState, type Plugin, TextSelection, type Transaction } from "prosemirror-state";
import { EditorView, type NodeView } from "prosemirror-view";
import { joinSpeech } from "../../../core/text/joinSpeech";
import { withoutAnswers } from "./blanks";
import { breakLine, joinLines } from "./fieldCommands";
import { fieldSchema } from "./fieldSchema";
import { readField } from "./readField";
import { marksBeside, typeBesideBlanks } from "./typeBesideBlanks";
import { focusFieldTools, toolsKey } from "./useFieldTools";
import { encodeText, writeField } from "./writeField";

/** A picture, sound or formula that React renders into an element of the editor. */
export interface PiecePlace {
  readonly element: HTMLElement;
  readonly source: string;
  /** Returns the current position in the document. */
  readonly position: () => number | undefined;
}

export interface FieldViewOptions {
  readonly value: string;
  /** The state of an earlier view of the same field, with its cursor and undo history. */
  readonly state?: EditorState;
  readonly hasBlanks: boolean;
  /** Additional plugins. */
  readonly plugins?: readonly Plugin[];
  /** The attributes of the editable element, read again after each change. */
  readonly attributes: () => Record<string, string>;
  /** Replaces a line break. Returns false to insert one nevertheless. */
  readonly onEnter?: () => boolean;
  readonly onPieces: (pieces: readonly PiecePlace[]) => void;
  /** Called after every change of text or selection. */
  readonly onUpdate: (view: EditorView, hasChanged: boolean) => void;
}

const { bold, italic, underline } = fieldSchema.marks;

/** For fields without blanks, whose cards would show the braces of a copied one. */
const parserWithoutBlanks = new DOMParser(
  fieldSchema,
  DOMParser.fromSchema(fieldSchema).rules.filter(({ mark }) => mark !== "blank"),
);

/** Creates the ProseMirror view of a field. */
export function createFieldView(container: HTMLElement, options: FieldViewOptions): EditorView {
  const { hasBlanks, onPieces, onUpdate } = options;
  let pieces: readonly PiecePlace[] = [];
  const changePieces = (next: readonly PiecePlace[]) => {
    pieces = next;
    onPieces(next);
  };
  const pieceWithCursor = () => pieces.find(({ element }) => element.contains(getSelection()!.anchorNode));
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
      [toolsKey.keymap]: focusFieldTools,
    }),
    keymap(baseKeymap),
    typeBesideBlanks,
    ...(options.plugins ?? []),
  ];
  const view = new EditorView(
    { mount: container },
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
            stopEvent: ({ type, target }) => !["dragstart", "click"].includes(type) && target !== element,
            ignoreMutation: () => true,
            destroy: () => changePieces(pieces.filter((each) => each !== piece)),
          } satisfies NodeView;
        },
      },
      handleDOMEvents: {
        compositionstart: keepComposition,
        compositionupdate: keepComposition,
        // ProseMirror would draw the word again, also when the learner only scrolls. The keyboard would continue it, and
        // insert it a second time. A tap ends it in `finishWordOnTap`.
        touchstart: ({ composing }) => composing,
        // A tap on the name of a sound, or beside it, puts the cursor into the name, where the keyboard cannot type.
        click(view, { target }) {
          const at = pieceWithCursor()?.position();
          if (at === undefined || (target as Element).closest("button")) return;
          view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, at + 1)));
          view.focus();
        },
        // Chrome puts it there, too, after the keyboard has deleted the word that it composed beside a picture.
        compositionend(view) {
          setTimeout(() => pieceWithCursor() && view.focus());
        },
      },
      clipboardParser: hasBlanks ? undefined : parserWithoutBlanks,
      transformPasted: joinWithLines,
      // Text from other apps is pasted without formatting. Text from the editor keeps its markup.
      handlePaste(view, event, slice) {
        // After a click at the start of the text, Chrome would keep the cursor in front of the pasted text.
        const { anchorNode, anchorOffset, isCollapsed } = getSelection()!;
        if (isCollapsed) getSelection()!.collapse(anchorNode, anchorOffset);
        if (event.clipboardData?.getData("text/html").includes("data-pm-slice")) return false;
        const text = event.clipboardData?.getData("text/plain");
        // For a copied picture, ProseMirror would delete the selected text and insert nothing.
        if (!text) return slice.size === 0;
        view.dispatch(replaceSelection(view.state, sliceOf(text)));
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

/**
 * Handles composition events. On Android, ProseMirror ends each composition after 5 seconds without input. In an empty
 * field, the keyboard then loses the word: learners who look for a Chinese character are left with its pinyin.
 */
function keepComposition(view: EditorView) {
  const { input } = view as unknown as { input: { composingTimeout: number } };
  // ProseMirror starts the timer right after this handler.
  queueMicrotask(() => clearTimeout(input.composingTimeout));
}

/** Ctrl+A also selects the lines themselves. Pasted like that, they would break the line at the cursor in two. */
function joinWithLines({ content, openStart, openEnd }: Slice): Slice {
  const depthOf = (node: Node | null, open: number) => (node?.isTextblock ? 1 : open);
  return new Slice(content, depthOf(content.firstChild, openStart), depthOf(content.lastChild, openEnd));
}

const isEmpty = (doc: Node) => doc.childCount === 1 && doc.firstChild!.isTextblock && doc.content.size === 2;

/** Converts plain text to document content, as if the learner had typed it. */
function sliceOf(text: string): Slice {
  const html = encodeText(text.replace(/\r\n?/g, "\n").replace(/\n$/, "")).replaceAll("\n", "<br>");
  const doc = readField(html);
  return new Slice(doc.content, 1, 1);
}

/** Replaces the text and resets the undo history, as if the editor had just been opened with it. */
export function replaceFieldText(view: EditorView, value: string, hasBlanks: boolean) {
  const { plugins } = view.state;
  // Chrome would leave the old cursor behind the line break of a now empty field, also after a tap on it. There, the
  // first letter ends the keyboard's composition, and is typed twice.
  if (!view.hasFocus() && view.dom.contains(getSelection()!.anchorNode)) getSelection()!.removeAllRanges();
  view.updateState(EditorState.create({ doc: readField(value, { hasBlanks }), plugins }));
}

/** The new view for each destroyed one. */
const successors = new WeakMap<EditorView, EditorView>();

export const replaceView = (old: EditorView, view: EditorView) => successors.set(old, view);

/**
 * When a page such as the camera covers the form, its editors are destroyed, and created again when it
 * returns. This waits for the new view that replaces an old one.
 */
export async function viewAfterReturn(view: EditorView): Promise<EditorView> {
  for (let frame = 0; view.isDestroyed && frame < 120; frame++) {
    const next = successors.get(view);
    if (next) return viewAfterReturn(next);
    await new Promise(requestAnimationFrame);
  }
  return view;
}

/** Returns the marks, such as bold or a blank, for text that replaces the selection, or is typed at the cursor. */
function marksAround({ selection, storedMarks }: EditorState): Mark[] {
  const { $from, $to, empty } = selection;
  const lastMarks = $to.nodeBefore?.marks ?? [];
  const marks = empty
    ? marksBeside($from, storedMarks ?? undefined)
    : ($from.nodeAfter?.marks ?? []).filter((mark) => mark.isInSet(lastMarks));
  return marks.filter(({ type }) => type !== fieldSchema.marks.written);
}

/** Replaces the selection, and applies the marks around it. */
function replaceSelection(
  state: EditorState,
  slice: Slice,
  marks: readonly Mark[] = marksAround(state),
): Transaction {
  const { tr, selection } = state;
  tr.replaceSelection(slice);
  for (const mark of marks) tr.addMark(selection.from, tr.selection.from, mark);
  return tr.scrollIntoView();
}

/** Inserts the stored text of a field at the cursor, and moves the cursor behind it. */
export function insertFieldText(view: EditorView, text: string, marks?: readonly Mark[]) {
  view.dispatch(replaceSelection(view.state, new Slice(readField(text).content, 1, 1), marks));
  view.focus();
}

/** Inserts text after the selection, with the same marks: the sound of an answer belongs to its blank. */
export function insertBehindSelection(view: EditorView, text: string) {
  const { tr, doc, selection } = view.state;
  const marks = marksAround(view.state);
  view.dispatch(tr.setSelection(TextSelection.create(doc, selection.to)));
  insertFieldText(view, text, marks);
}

export function moveToEnd(view: EditorView) {
  const { tr, doc } = view.state;
  view.dispatch(tr.setSelection(TextSelection.atEnd(doc)));
}

/** Inserts dictated text at the cursor or in place of the selection, with spaces around it where needed. */
export function insertSpeech(view: EditorView, dictatedText: string) {
  const { doc, selection } = view.state;
  const { $from, $to } = selection;
  const before = doc.textBetween($from.start(), $from.pos, "\n", "\n");
  const after = doc.textBetween($to.pos, $to.end(), "\n", "\n");
  const whole = joinSpeech(joinSpeech(before, dictatedText), after);
  const text = whole.slice(before.length, whole.length - after.length);
  view.dispatch(replaceSelection(view.state, sliceOf(text)));
  view.focus();
}

/** Returns the selected words, or else the whole text without the answers of its blanks. */
export function selectedWords({ state }: EditorView): string {
  const { doc, selection } = state;
  if (!selection.empty) return doc.textBetween(selection.from, selection.to, "\n").trim();
  const question = withoutAnswers(state);
  return question.textBetween(0, question.content.size, "\n").trim();
}

/** Replaces the whole text by plain text. */
export function replaceFieldWords(view: EditorView, text: string) {
  const { tr, doc } = view.state;
  view.dispatch(tr.replace(0, doc.content.size, new Slice(sliceOf(text).content, 0, 0)));
  view.focus();
}

export const fieldTextOf = (view: EditorView): string => writeField(view.state.doc);
