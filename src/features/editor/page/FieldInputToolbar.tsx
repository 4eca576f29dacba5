import { toggleMark } from "prosemirror-commands";
import { redo, undo } from "prosemirror-history";
import type { Node } from "prosemirror-model";
import type { Command } from "prosemirror-state";
import type { ReactNode } from "react";
import BigBangIcon from "~icons/material-symbols/bolt-rounded";
import BoldIcon from "~icons/material-symbols/format-bold-rounded";
import ItalicIcon from "~icons/material-symbols/format-italic-rounded";
import UnderlineIcon from "~icons/material-symbols/format-underlined-rounded";
import FormulaIcon from "~icons/material-symbols/function-rounded";
import BlankIcon from "~icons/material-symbols/password-rounded";
import RedoIcon from "~icons/material-symbols/redo-rounded";
import UndoIcon from "~icons/material-symbols/undo-rounded";
import { formulaMarkup } from "../../../core/text/fieldMarkup";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { classes } from "../../../core/ui/classes";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { splitFieldText } from "../../render/splitFieldText";
import { toggleBlank } from "../richText/blanks";
import {
  fieldTextOf,
  insertBehindSelection,
  insertFieldText,
  insertSpeech,
  replaceFieldWords,
  selectedWords,
  viewAfterReturn,
} from "../richText/createFieldView";
import { fieldSchema } from "../richText/fieldSchema";
import type { FocusedEditor } from "../richText/focusedEditorProvider";
import { showFormulaSheet } from "../richText/showFormulaSheet";
import { isFieldTool } from "../richText/useFieldTools";
import { showWordSplitSheet } from "../showWordSplitSheet";
import { texts } from "../texts";
import { fieldInsertions } from "./fieldEditors";

interface Tool {
  readonly icon: ReactNode;
  readonly label: Text;
  isOffered(editor: FocusedEditor): boolean;
  isOn?(editor: FocusedEditor): boolean;
  isEnabled?(editor: FocusedEditor): boolean;
  run(editor: FocusedEditor, navigator: Navigator): unknown;
}

const command =
  (command: Command) =>
  ({ view }: FocusedEditor) =>
    command(view.state, view.dispatch, view);

const hasFormat = ({ field }: FocusedEditor) =>
  !["plainText", "latex"].includes(field.formatConfig.contentType);

/** Returns the LaTeX of a selected formula, so that it becomes part of the new one. */
function latexOf({ attrs }: Node): string {
  const [part] = splitFieldText(attrs.source);
  return (part?.kind === "formula" && part.latex) || "";
}

const styles = [
  { name: "bold", icon: <BoldIcon />, label: texts.bold },
  { name: "italic", icon: <ItalicIcon />, label: texts.italic },
  { name: "underline", icon: <UnderlineIcon />, label: texts.underline },
] as const;

const tools: readonly Tool[] = [
  {
    icon: <UndoIcon />,
    label: texts.undo,
    isOffered: () => true,
    isEnabled: ({ status }) => status.canUndo,
    run: command(undo),
  },
  {
    icon: <BlankIcon />,
    label: texts.blank,
    isOffered: ({ hasBlanks }) => hasBlanks,
    isOn: ({ status }) => status.styles.includes("blank"),
    run({ view }) {
      const change = toggleBlank(view.state);
      if (change) view.dispatch(change);
    },
  },
  ...fieldInsertions.map(
    ({ icon, label, isSpeech, isOffered, insert }): Tool => ({
      icon,
      label,
      isOffered: ({ field }) => isOffered(field),
      async run({ view, field }, navigator) {
        const text = await insert({ navigator, field, value: fieldTextOf(view), words: selectedWords(view) });
        if (text) (isSpeech ? insertSpeech : insertBehindSelection)(await viewAfterReturn(view), text);
      },
    }),
  ),
  ...styles.map(
    ({ name, icon, label }): Tool => ({
      icon,
      label,
      isOffered: hasFormat,
      isOn: ({ status }) => status.styles.includes(name),
      run: command(toggleMark(fieldSchema.marks[name])),
    }),
  ),
  {
    icon: <FormulaIcon />,
    label: texts.formula,
    isOffered: (editor) => hasFormat(editor) || editor.field.formatConfig.contentType === "latex",
    async run({ view }, navigator) {
      const { from, to } = view.state.selection;
      const words = view.state.doc.textBetween(from, to, "", latexOf);
      const latex = await showFormulaSheet(navigator, { latex: words, isNew: true });
      if (latex) insertFieldText(view, formulaMarkup(latex));
    },
  },
  {
    icon: <BigBangIcon />,
    label: texts.bigBang,
    isOffered: ({ hasBlanks }) => !hasBlanks,
    isEnabled: ({ status }) => status.isPlainText,
    async run({ view }, navigator) {
      const { doc } = view.state;
      const picked = await showWordSplitSheet(navigator, doc.textBetween(0, doc.content.size, "\n", "\n"));
      if (!picked) return;
      replaceFieldWords(view, picked);
      AppToast.showSuccess(texts.selectedRetained);
    },
  },
  {
    icon: <RedoIcon />,
    label: texts.redo,
    isOffered: ({ status }) => status.canRedo,
    run: command(redo),
  },
];

/** The toolbar above the keyboard. It shows which formats are active at the cursor. */
export function FieldInputToolbar({ editor }: { editor: FocusedEditor }) {
  const say = useText();
  const navigator = useNavigator();
  const run = async (tool: Tool) => {
    await tool.run(editor, navigator);
    // Tools that open a page or a sheet return the focus to the text, also if the learner cancels.
    if (!isFieldTool(document.activeElement)) (await viewAfterReturn(editor.view)).focus();
  };
  return (
    <div
      role="toolbar"
      aria-label={say(texts.tools)}
      // The padding keeps the last tool out of the fade.
      className="flex min-w-0 flex-1 items-center overflow-x-auto overscroll-contain pr-6 [mask-image:linear-gradient(to_left,transparent,#000_1.5rem)] [scrollbar-width:none]"
    >
      {tools
        .filter((tool) => tool.isOffered(editor))
        .map((tool) => {
          const isOn = tool.isOn?.(editor);
          return (
            <button
              key={tool.label.en}
              type="button"
              aria-label={say(tool.label)}
              aria-pressed={isOn}
              disabled={tool.isEnabled?.(editor) === false}
              onClick={() => run(tool)}
              className={classes(
                "flex size-11 shrink-0 items-center justify-center rounded-xl text-[1.375rem] transition-colors active:bg-raised disabled:opacity-30",
                isOn ? "bg-brand-soft text-brand" : "text-ink",
              )}
            >
              {tool.icon}
            </button>
          );
        })}
    </div>
  );
}
