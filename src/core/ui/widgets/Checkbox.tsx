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
    <label className="flex min-h-11 cursor-pointer items-center gap-3 text-ink text-sm">
      <span className="grid size-5.5 shrink-0 place-items-center text-on-brand *:[grid-area:1/1]">
        <input
          type="checkbox"
          checked={checked}
          onChange={(event) => onChange(event.target.checked)}
          className="size-full appearance-none rounded-lg border-2 border-muted/50 transition-colors checked:border-brand checked:bg-brand"
        />
        {checked && <CheckIcon className="pointer-events-none text-lg" />}
      </span>
      <span>{children}</span>
    </label>
  );
}
