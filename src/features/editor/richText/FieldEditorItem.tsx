/*
 * Embeds a ProseMirror editor in a React component and keeps its document in step with `value` in
 * both directions. Edits are serialized and passed to `onChange`; a value that did not come from
 * the editor replaces the document. The view lives in refs outside of rendering, so its callbacks
 * read the current props through `latest`. If the effects are torn down and run again, the
 * destroyed view hands its state to the next one. ProseMirror creates an empty element for each
 * picture, sound or formula, and React fills these through portals.
 */
import type { Plugin } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import {
  memo,
  type Ref,
  type RefObject,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { useSetAtom } from "../../../core/state/atom";
import { formulaMarkup, speechMarkup } from "../../../core/text/fieldMarkup";
import { classes } from "../../../core/ui/classes";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { showTtsSpecSheet } from "../../audio/showTtsSpecSheet";
import { splitFieldText } from "../../render/splitFieldText";
import type { FieldEditorProps } from "../FieldEditorProps";
import {
  createFieldView,
  fieldTextOf,
  insertSpeech,
  moveToEnd,
  type PiecePlace,
  replaceFieldText,
  replaceView,
} from "./createFieldView";
import { fieldFont } from "./fieldFont";
import { fieldSchema } from "./fieldSchema";
import { focusedEditorProvider, isSameStatus, statusOf } from "./focusedEditorProvider";
import { PieceView } from "./PieceView";
import { showFormulaSheet } from "./showFormulaSheet";
import { isFieldTool, toolsKey } from "./useFieldTools";
import "../../render/view/native/cardText.css";
import "./fieldText.css";

export interface FieldEditorHandle {
  focus(): void;
  /** Inserts dictated text at the cursor, or at the end if the field was never focused. */
  insertSpeech(dictatedText: string): void;
}

interface FieldEditorItemProps extends FieldEditorProps {
  hint?: string;
  /** Whether `{{c1::…}}` is shown as a blank, and the toolbar has a button for blanks. */
  hasBlanks?: boolean;
  /** Additional ProseMirror plugins. Only the first value is used. */
  plugins?: readonly Plugin[];
  /** Replaces a line break when Enter is pressed. */
  onEnter?: () => void;
  /** Called after every change of the document, before `onChange`. */
  onDocument?: (view: EditorView) => void;
  /**
   * Sets only the label of the key on a virtual keyboard. What Enter does depends on `onEnter`.
   */
  enterKeyHint?: "next" | "enter";
  ref?: Ref<FieldEditorHandle>;
  className?: string;
}

/** A rich-text field with formatting, pictures, sounds and formulas. */
export function FieldEditorItem(props: FieldEditorItemProps) {
  const { value, label, hint, hasBlanks = false, ref, className } = props;
  const container = useRef<HTMLDivElement>(null);
  // Undefined before the first effect and after the cleanup, so each use has to check it.
  const view = useRef<EditorView>(undefined);
  const latest = useRef(props);
  latest.current = props;
  // The last text that both sides agreed on. After typing "ab", the parent passes "ab" back, and
  // the effect below sees that nothing is new. Otherwise, each key would rebuild the document and
  // lose the cursor and undo history.
  const reportedText = useRef(value);
  /** The editor that was destroyed when another page covered this one. */
  const coveredView = useRef<EditorView>(undefined);
  const [pieces, setPieces] = useState<readonly PiecePlace[]>([]);
  const setFocused = useSetAtom(focusedEditorProvider);

  // Stays true after a blur, so later dictation still goes to the last cursor position.
  const hasCursor = useRef(false);
  useImperativeHandle(ref, () => ({
    focus: () => view.current?.focus(),
    insertSpeech(dictatedText) {
      if (!view.current) return;
      if (!hasCursor.current) moveToEnd(view.current);
      insertSpeech(view.current, dictatedText);
    },
  }));

  // Created only once: a keyboard that is composing a word would lose it if the element were replaced.
  useLayoutEffect(() => {
    const reportFocus = (view: EditorView) => {
      const status = statusOf(view.state);
      // Returns the earlier object if nothing changed, so that moving the cursor within equally
      // formatted text does not produce a new value.
      setFocused((before) => {
        if (before?.view === view && isSameStatus(before.status, status)) return before;
        return { view, field: latest.current.field, hasBlanks: !!latest.current.hasBlanks, status };
      });
    };
    // If there is a `state`, `value` and `plugins` are ignored, and the old plugins stay,
    // including the Enter binding of the first view. It still calls the current handler, because
    // `onEnter` goes through `latest`.
    const newView = createFieldView(container.current!, {
      value: latest.current.value,
      state: coveredView.current?.state,
      hasBlanks: !!latest.current.hasBlanks,
      plugins: latest.current.plugins,
      attributes: () => ({
        role: "textbox",
        "aria-multiline": "true",
        "aria-label": latest.current.label,
        "aria-keyshortcuts": toolsKey.aria,
        "data-hint": latest.current.hint ?? "",
        dir: latest.current.field.rtl ? "rtl" : "auto",
        enterkeyhint: latest.current.enterKeyHint ?? "enter",
        class: "card-view card-text field-text",
        style: fieldFont(latest.current.field),
      }),
      // True ends the chain of commands for Enter; false lets it go on to insert a line break.
      onEnter: () => {
        latest.current.onEnter?.();
        return latest.current.onEnter !== undefined;
      },
      onPieces: setPieces,
      // Also runs when only the selection moved, so the toolbar's status follows the cursor.
      // `onDocument` and `onChange` need a changed document, and `onChange` also a different
      // serialized text.
      onUpdate(view, hasChanged) {
        if (view.hasFocus()) reportFocus(view);
        if (!hasChanged) return;
        latest.current.onDocument?.(view);
        const text = fieldTextOf(view);
        if (text === reportedText.current) return;
        reportedText.current = text;
        latest.current.onChange(text);
      },
    });
    // Lets code that still holds the destroyed view, such as `viewAfterReturn`, find this one.
    if (coveredView.current) replaceView(coveredView.current, newView);
    view.current = newView;
    latest.current.onDocument?.(newView);
    const onFocus = () => {
      hasCursor.current = true;
      reportFocus(newView);
    };
    // Clears the entry only if it is still this editor's, so that another field which took the
    // focus keeps it.
    const leave = () => setFocused((before) => (before?.view === newView ? undefined : before));
    // The toolbar's buttons return the focus, so the editor still counts as focused.
    const onBlur = ({ relatedTarget }: FocusEvent) => {
      if (!isFieldTool(relatedTarget)) leave();
    };
    newView.dom.addEventListener("focus", onFocus);
    newView.dom.addEventListener("blur", onBlur);
    // The destroyed view is kept because its `state` is read when the effect runs again.
    return () => {
      leave();
      view.current = undefined;
      coveredView.current = newView;
      newView.destroy();
    };
  }, [setFocused]);

  // Replacing the text bypasses `onUpdate`, so `onDocument` is called here, and `onChange` is not:
  // the parent already has this value.
  useLayoutEffect(() => {
    if (value === reportedText.current || !view.current) return;
    reportedText.current = value;
    replaceFieldText(view.current, value, hasBlanks);
    latest.current.onDocument?.(view.current);
  }, [value, hasBlanks]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `attributes` reads both
  useLayoutEffect(() => view.current?.setProps({}), [label, hint]);

  return (
    <div className={classes("relative", className)}>
      <div ref={container} />
      <Pieces pieces={pieces} view={view} />
    </div>
  );
}

/**
 * `view` is the ref, not its content. The ref stays the same object, so it never defeats the
 * memoization.
 */
interface PiecesProps {
  pieces: readonly PiecePlace[];
  view: RefObject<EditorView | undefined>;
}

/** The pictures, sounds and formulas in the text. Memoized, so that typing does not render them again. */
const Pieces = memo(function Pieces({ pieces, view }: PiecesProps) {
  const navigator = useNavigator();
  // Without a source, the piece is deleted. The position is read only now, since the text may have
  // moved while a sheet was open. The new piece takes over the marks, so a formula within a blank
  // remains part of it.
  const change = ({ position }: PiecePlace, source?: string) => {
    const at = position();
    if (!view.current || at === undefined) return;
    const { tr, doc } = view.current.state;
    const marks = doc.nodeAt(at)?.marks;
    view.current.dispatch(
      source
        ? tr.replaceWith(at, at + 1, fieldSchema.nodes.piece.create({ source }, null, marks))
        : tr.delete(at, at + 1),
    );
    view.current.focus();
  };
  // Clearing the formula removes the piece. Cancelling, or leaving it unchanged, only returns the
  // focus.
  const editFormula = async (piece: PiecePlace, latex: string) => {
    const edited = await showFormulaSheet(navigator, { latex, isNew: false });
    if (edited !== undefined && edited !== latex) change(piece, edited && formulaMarkup(edited));
    else view.current?.focus();
  };
  const editSpeech = async (piece: PiecePlace) => {
    const part = splitFieldText(piece.source)[0];
    const edited = part?.kind === "speech" && (await showTtsSpecSheet(navigator, part.speech));
    if (edited) change(piece, speechMarkup(edited));
  };
  // The index in the key keeps two pieces with the same source apart.
  return pieces.map((piece, index) =>
    createPortal(
      <PieceView
        source={piece.source}
        onRemove={() => change(piece)}
        onEditFormula={(latex) => editFormula(piece, latex)}
        onEditSpeech={() => editSpeech(piece)}
      />,
      piece.element,
      `${index} ${piece.source}`,
    ),
  );
});
