import type { FormEvent } from "react";
import { useText } from "../../../core/ui/useText";
import { texts } from "./texts";
import type { TypeInBlank } from "./typeInBlanks";

interface TypeAnswerBarProps {
  blanks: readonly TypeInBlank[];
  answers: readonly string[];
  onChange: (answers: string[]) => void;
  onCheck: () => void;
  /** Offered as long as nothing is typed. */
  onGiveUp: () => void;
  /** The answer was checked. It stays visible until the card turns. */
  isChecked: boolean;
}

/** A text field for each blank of the card. */
export function TypeAnswerBar({
  blanks,
  answers,
  onChange,
  onCheck,
  onGiveUp,
  isChecked,
}: TypeAnswerBarProps) {
  const say = useText();
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    // Many learners press Enter after each blank, and the card would be rated before they have filled in the rest.
    const fields = [...event.currentTarget.querySelectorAll("input")];
    const later = fields.slice(fields.indexOf(document.activeElement as HTMLInputElement) + 1);
    const next = !isChecked && later.find((field) => !field.value.trim());
    if (next) next.focus();
    else onCheck();
  };
  const canGiveUp = !isChecked && !answers.some((text) => text.trim());
  return (
    <form onSubmit={submit} className="mx-auto flex w-full max-w-[33.75rem] flex-col gap-2">
      {blanks.map(({ hint }, index) => {
        const label = blanks.length > 1 ? say(texts.answerToBlank(index + 1)) : say(texts.yourAnswer);
        return (
          <div key={index} className="relative">
            <input
              type="text"
              aria-label={label}
              placeholder={hint || label}
              readOnly={isChecked}
              value={answers[index] ?? ""}
              onChange={(event) =>
                onChange(blanks.map((_, at) => (at === index ? event.target.value : (answers[at] ?? ""))))
              }
              autoCapitalize="off"
              autoComplete="off"
              autoCorrect="off"
              spellCheck={false}
              enterKeyHint={index < blanks.length - 1 ? "next" : "done"}
              className="min-h-12 w-full rounded-2xl border border-line bg-surface px-4 font-semibold text-lg outline-none placeholder:font-normal placeholder:text-sm placeholder:text-muted/70 focus:border-brand"
            />
            {canGiveUp && index === 0 && (
              <button
                type="button"
                onClick={onGiveUp}
                className="absolute inset-y-0 right-0 max-w-[45%] pr-4 pl-2 font-bold text-brand text-sm"
              >
                {say(texts.dontKnow)}
              </button>
            )}
          </div>
        );
      })}
      <button type="submit" className="hidden" />
    </form>
  );
}
