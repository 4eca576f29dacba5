import { Checkbox as BaseCheckbox } from "@base-ui/react/checkbox";
import type { ReactNode } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";

interface CheckboxProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  children: ReactNode;
}

/** A tick with its text; a tap on the text ticks it too. */
export function Checkbox({ checked, onChange, children }: CheckboxProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the box inside is the control
    <label className="flex min-h-11 cursor-pointer items-center gap-3 text-ink text-sm">
      <BaseCheckbox.Root
        checked={checked}
        onCheckedChange={onChange}
        className="flex size-5.5 shrink-0 items-center justify-center rounded-lg border-2 border-muted/50 text-on-brand transition-colors data-checked:border-brand data-checked:bg-brand"
      >
        <BaseCheckbox.Indicator>
          <CheckIcon className="text-lg" />
        </BaseCheckbox.Indicator>
      </BaseCheckbox.Root>
      <span>{children}</span>
    </label>
  );
}
