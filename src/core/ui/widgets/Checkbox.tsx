import type { ReactNode } from "react";
import { Tick } from "./Tick";

interface CheckboxProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  children: ReactNode;
}

/** A checkbox with a label, which can be tapped as well. */
export function Checkbox({ checked, onChange, children }: CheckboxProps) {
  return (
    <label className="flex min-h-11 cursor-pointer items-center gap-3 text-ink text-sm">
      <span className="relative shrink-0">
        <input
          type="checkbox"
          checked={checked}
          onChange={(event) => onChange(event.target.checked)}
          className="absolute inset-0 appearance-none rounded-lg"
        />
        <Tick isOn={checked} />
      </span>
      <span className="min-w-0">{children}</span>
    </label>
  );
}
