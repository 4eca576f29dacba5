import type { ReactNode } from "react";
import { classes } from "../classes";

export interface Segment<Value> {
  value: Value;
  label: ReactNode;
}

interface SegmentedSwitchProps<Value> {
  label: string;
  options: readonly Segment<Value>[];
  value: Value;
  onChange: (value: Value) => void;
}

/** Two to four choices side by side; a thumb slides under the chosen one. */
export function SegmentedSwitch<Value extends string | number>({
  label,
  options,
  value,
  onChange,
}: SegmentedSwitchProps<Value>) {
  const index = options.findIndex((option) => option.value === value);
  return (
    <div
      role="radiogroup"
      aria-label={label}
      className="relative flex rounded-2xl bg-[light-dark(var(--raised),rgb(0_0_0/0.28))] p-1"
    >
      <span
        aria-hidden
        className="absolute inset-y-1 left-1 rounded-xl bg-[light-dark(var(--surface),var(--raised))] shadow-sm transition-transform duration-200 ease-out-soft"
        style={{
          width: `calc((100% - 0.5rem) / ${options.length})`,
          transform: `translateX(${Math.max(index, 0) * 100}%)`,
          opacity: index < 0 ? 0 : 1,
        }}
      />
      {options.map((option) => (
        <button
          key={option.value}
          type="button"
          role="radio"
          aria-checked={option.value === value}
          onClick={() => option.value !== value && onChange(option.value)}
          className={classes(
            "relative flex min-h-11 min-w-0 flex-1 items-center justify-center gap-1.5 px-1 text-center font-bold text-sm transition-colors",
            option.value === value ? "text-ink" : "text-muted",
          )}
        >
          {option.label}
        </button>
      ))}
    </div>
  );
}
