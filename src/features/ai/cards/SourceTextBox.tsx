import { type ReactNode, useRef } from "react";
import ClearIcon from "~icons/material-symbols/cancel-outline-rounded";
import PasteIcon from "~icons/material-symbols/content-paste-rounded";
import BigBangIcon from "~icons/material-symbols/flash-on-rounded";
import { maxAiRequestLength } from "../../../core/net/contract/ai";
import { AppToast } from "../../../core/ui/AppToast";
import { classes } from "../../../core/ui/classes";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { showWordSplitSheet } from "../../editor/showWordSplitSheet";
import { texts } from "./texts";

interface SourceTextBoxProps {
  value: string;
  onChange: (text: string) => void;
  hint: string;
  /** More buttons that add text, shown before "Paste". */
  children?: ReactNode;
}

export const sourceToolLook =
  "inline-flex min-h-11 items-center gap-1 rounded-xl px-1 font-semibold text-muted text-sm transition active:scale-95";

/** The text to make cards from. It can be typed, pasted, corrected and reduced to selected words. */
export function SourceTextBox({ value, onChange, hint, children }: SourceTextBoxProps) {
  const say = useText();
  const navigator = useNavigator();
  const field = useRef<HTMLTextAreaElement>(null);
  const hasCursor = useRef(false);
  const isTooLong = value.length > maxAiRequestLength;

  const paste = async () => {
    let clipboardText: string;
    try {
      clipboardText = await window.navigator.clipboard.readText();
    } catch {
      return AppToast.info(texts.pasteByHand);
    }
    if (!clipboardText) return AppToast.error(texts.nothingToPaste);
    const { selectionStart = value.length, selectionEnd = value.length } =
      (hasCursor.current && field.current) || {};
    onChange(value.slice(0, selectionStart) + clipboardText + value.slice(selectionEnd));
    AppToast.showSuccess(texts.pasted);
  };
  const pickWords = async () => {
    const selectedText = await showWordSplitSheet(navigator, value.trim());
    if (!selectedText) return;
    onChange(selectedText);
    AppToast.showSuccess(texts.selectedRetained);
  };

  return (
    <div className="flex min-h-32 flex-1 flex-col rounded-[1.25rem] border border-line bg-surface shadow-card transition-colors focus-within:border-brand">
      <textarea
        ref={field}
        value={value}
        aria-label={hint}
        placeholder={hint}
        onFocus={() => {
          hasCursor.current = true;
        }}
        onChange={(event) => onChange(event.target.value)}
        className="min-h-0 w-full flex-1 resize-none bg-transparent px-4 pt-3.5 pb-1.5 text-base leading-relaxed outline-none placeholder:text-muted/60"
      />
      {isTooLong && (
        <p role="alert" className="px-4 pb-1 text-danger text-sm">
          {say(texts.tooLong(maxAiRequestLength))}
        </p>
      )}
      <div className="flex flex-wrap items-center border-line/60 border-t px-2">
        {children}
        <button type="button" className={sourceToolLook} onClick={paste}>
          <PasteIcon className="text-lg" />
          {say(texts.paste)}
        </button>
        {value.trim() && (
          <button type="button" className={sourceToolLook} onClick={pickWords}>
            <BigBangIcon className="text-lg" />
            {say(texts.bigBang)}
          </button>
        )}
        {value && (
          <span className="ml-auto flex items-center">
            {value.length > maxAiRequestLength / 2 && (
              <span
                className={classes(
                  "text-xs tabular-nums",
                  isTooLong ? "font-bold text-danger" : "text-muted",
                )}
              >
                <span aria-hidden>{value.length}</span>
                <span className="sr-only">{say(texts.characters(value.length))}</span>
              </span>
            )}
            <IconButton
              icon={<ClearIcon />}
              label={say(texts.clear)}
              className="text-lg text-muted"
              onClick={() => onChange("")}
            />
          </span>
        )}
      </div>
    </div>
  );
}
