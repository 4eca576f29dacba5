import { useState } from "react";
import { commonTexts } from "../../../core/ui/commonTexts";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useUnsavedChanges } from "../../../core/ui/navigator/useUnsavedChanges";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { TextField } from "../../../core/ui/widgets/TextField";
import { Formula } from "../../render/view/native/Formula";
import { texts } from "../texts";

interface FormulaStart {
  readonly latex: string;
  /** Whether this is a new formula, which may start with the selected text. */
  readonly isNew: boolean;
}

/** Edits the LaTeX of a formula. Returns "" to delete it, and `undefined` if the learner cancels. */
export function showFormulaSheet(navigator: Navigator, start: FormulaStart): Promise<string | undefined> {
  return navigator.showSheet<string>(() => <FormulaSheet {...start} />);
}

function FormulaSheet({ latex, isNew }: FormulaStart) {
  const say = useText();
  const [typed, setTyped] = useState(latex);
  const finish = (): void => onDone(typed.trim());
  const onDone = useUnsavedChanges<string>(typed.trim() !== latex.trim(), finish);
  return (
    <Sheet
      title={
        <span className="flex min-h-11 items-center">
          <span className="flex-1">{say(isNew ? texts.insertFormula : texts.editFormula)}</span>
          {!isNew && (
            <Button kind="danger" onClick={() => onDone("")}>
              {say(commonTexts.delete)}
            </Button>
          )}
        </span>
      }
      footer={
        <Button wide onClick={finish}>
          {say(isNew ? texts.insertFormula : texts.saveChanges)}
        </Button>
      }
    >
      <div className="card-view mb-3 flex min-h-16 items-center justify-center overflow-x-auto rounded-2xl bg-raised/50 px-3 py-2 text-lg">
        {typed.trim() && <Formula latex={typed.trim()} isInline />}
      </div>
      <TextField
        label={say(texts.enterLatex)}
        placeholder={say(texts.latexHint)}
        multiline
        rows={2}
        autoFocus
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        value={typed}
        onChange={setTyped}
        className="font-mono"
      />
    </Sheet>
  );
}
