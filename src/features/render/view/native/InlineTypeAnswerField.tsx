import type { FormEvent } from "react";
import ClearIcon from "~icons/material-symbols/close-rounded";
import CheckIcon from "~icons/material-symbols/task-alt-rounded";
import { useText } from "../../../../core/ui/useText";
import { Button } from "../../../../core/ui/widgets/Button";
import { joinTypedTexts } from "../../joinTypedTexts";
import { useCardSide } from "../media/CardSideContext";
import { BlankPlaceholderChip } from "./BlankPlaceholderChip";
import { texts } from "./texts";

interface InlineTypeAnswerFieldProps {
  /** The note's field with the right answer. */
  fieldName: string;
  /** A text with several blanks has an input field for each. */
  blankCount?: number;
  /** Whether it stands alone, and marks no blank within a sentence. */
  isAlone?: boolean;
}

/** The input field for a typed answer. The answer side shows the comparison instead. */
export function InlineTypeAnswerField({ fieldName, blankCount = 1, isAlone }: InlineTypeAnswerFieldProps) {
  const say = useText();
  const { isPreview, isAnswerSide, hasAnswerBar, typedAnswer, onTypedAnswer, onCheckAnswer } = useCardSide();
  if (isAnswerSide || (hasAnswerBar && isAlone)) return null;
  if (isPreview || hasAnswerBar) return <BlankPlaceholderChip />;
  const typed = readBlankTexts(typedAnswer, blankCount);
  const change = (index: number, text: string) => onTypedAnswer?.(joinTypedTexts(typed.with(index, text)));
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    (document.activeElement as HTMLElement | null)?.blur();
    onCheckAnswer?.();
  };
  return (
    <form onSubmit={submit} className="my-2 flex flex-col gap-2.5 text-left">
      {typed.map((text, index) => (
        <span key={index} className="relative block">
          <input
            type="text"
            name={`type_answer_field_${fieldName}`}
            aria-label={say(blankCount > 1 ? texts.typeBlank(index + 1) : texts.typeYourAnswer)}
            placeholder={say(blankCount > 1 ? texts.typeBlank(index + 1) : texts.typeYourAnswer)}
            value={text}
            onChange={(event) => change(index, event.target.value)}
            autoCapitalize="off"
            autoComplete="off"
            autoCorrect="off"
            spellCheck={false}
            enterKeyHint="done"
            className="block min-h-12 w-full rounded-2xl border border-brand/30 bg-surface py-2.5 pr-11 pl-4 font-medium text-ink text-lg outline-none transition-colors placeholder:text-sm placeholder:text-muted/70 focus:border-brand"
          />
          {text && (
            <button
              type="button"
              aria-label={say(texts.clear)}
              onClick={() => change(index, "")}
              className="absolute inset-y-0 right-0 flex w-11 items-center justify-center text-lg text-muted"
            >
              <ClearIcon />
            </button>
          )}
        </span>
      ))}
      {onCheckAnswer && (
        <Button type="submit" wide icon={<CheckIcon className="text-lg" />}>
          {say(texts.checkAnswer)}
        </Button>
      )}
    </form>
  );
}

/** Splits what `joinTypedTexts` has joined. */
function readBlankTexts(typedAnswer: string, blankCount: number): string[] {
  if (blankCount <= 1) return [typedAnswer];
  let texts: Record<string, unknown> = {};
  try {
    texts = JSON.parse(typedAnswer) ?? {};
  } catch {
    // Nothing was typed yet.
  }
  return Array.from({ length: blankCount }, (_, index) => String(texts[index] ?? ""));
}
