import { RadioGroup } from "@base-ui/react/radio-group";
import { useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import type { Text } from "../../text/Text";
import { useText } from "../useText";
import { RadioButton } from "../widgets/RadioButton";
import { Sheet } from "../widgets/Sheet";
import type { Navigator } from "./Navigator";

interface Choice<Value> {
  title: Text;
  selected?: Value;
  options: readonly { value: Value; title: Text; detail?: Text }[];
}

/** Lets the learner choose one of a few options. Returns `undefined` if the sheet is closed. */
export const showChoiceSheet = <Value extends string | number>(navigator: Navigator, choice: Choice<Value>) =>
  navigator.showSheet<Value>((close) => <ChoiceSheet {...choice} onChoose={close} />);

/** A tap or Enter chooses an option. The arrow keys only move between options. */
function ChoiceSheet<Value extends string | number>({
  title,
  selected,
  options,
  onChoose,
}: Choice<Value> & { onChoose: (value: Value) => void }) {
  const say = useText();
  const [value, setValue] = useState(selected ?? null);
  return (
    <Sheet title={say(title)}>
      <RadioGroup
        aria-label={say(title)}
        value={value}
        onValueChange={setValue}
        className="-mx-2 flex flex-col gap-1"
      >
        {options.map((option) => (
          <RadioButton
            key={option.value}
            value={option.value}
            onClick={() => onChoose(option.value)}
            onKeyDown={({ key }) => key === "Enter" && onChoose(option.value)}
            className="group flex min-h-15 items-center gap-3 rounded-2xl px-4 py-2.5 text-left transition-colors active:bg-raised data-checked:bg-brand-soft"
          >
            <span className="min-w-0 flex-1">
              <span className="block font-semibold text-base group-data-checked:font-bold group-data-checked:text-brand">
                {say(option.title)}
              </span>
              {option.detail && <span className="mt-0.5 block text-muted text-sm">{say(option.detail)}</span>}
            </span>
            {option.value === value && <CheckIcon className="shrink-0 text-brand text-xl" />}
          </RadioButton>
        ))}
      </RadioGroup>
    </Sheet>
  );
}
