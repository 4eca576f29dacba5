import CheckIcon from "~icons/material-symbols/check-rounded";
import type { Text } from "../../core/text/Text";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { Sheet } from "../../core/ui/widgets/Sheet";

interface ChoiceSheetProps<Value> {
  title: Text;
  selected?: Value;
  options: readonly { value: Value; title: Text; detail: Text }[];
  onChoose: (value: Value) => void;
}

/** A few choices with a line of explanation each; a tap takes one. */
export function ChoiceSheet<Value extends string>({
  title,
  selected,
  options,
  onChoose,
}: ChoiceSheetProps<Value>) {
  const say = useText();
  return (
    <Sheet title={say(title)}>
      <div role="radiogroup" aria-label={say(title)} className="-mx-2 flex flex-col gap-1">
        {options.map((option) => {
          const isSelected = option.value === selected;
          return (
            <button
              key={option.value}
              type="button"
              role="radio"
              aria-checked={isSelected}
              onClick={() => onChoose(option.value)}
              className={classes(
                "flex min-h-15 items-center gap-3 rounded-2xl px-4 py-2.5 text-left transition-colors active:bg-raised",
                isSelected && "bg-brand-soft",
              )}
            >
              <span className="min-w-0 flex-1">
                <span
                  className={classes(
                    "block text-base",
                    isSelected ? "font-bold text-brand" : "font-semibold",
                  )}
                >
                  {say(option.title)}
                </span>
                <span className="mt-0.5 block text-muted text-sm">{say(option.detail)}</span>
              </span>
              {isSelected && <CheckIcon aria-hidden className="shrink-0 text-brand text-xl" />}
            </button>
          );
        })}
      </div>
    </Sheet>
  );
}
