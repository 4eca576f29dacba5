import { RadioGroup } from "@base-ui/react/radio-group";
import type { ReactNode } from "react";
import { classes } from "../classes";
import { RadioButton } from "./RadioButton";

interface Segment<Value> {
  value: Value;
  label: ReactNode;
  /** Only shown if there is enough space. */
  icon?: ReactNode;
  /** Whether it cannot be chosen now. A tap still calls `onChange`, which tells why. */
  isLocked?: boolean;
}

interface SegmentedSwitchProps<Value> {
  label: string;
  options: readonly Segment<Value>[];
  value: Value;
  onChange: (value: Value) => void;
}

/** Two to four options side by side. A highlight slides to the selected one. */
export function SegmentedSwitch<Value extends string | number>({
  label,
  options,
  value,
  onChange,
}: SegmentedSwitchProps<Value>) {
  const index = options.findIndex((option) => option.value === value);
  return (
    <RadioGroup
      aria-label={label}
      value={value}
      onValueChange={onChange}
      className={classes(
        "relative flex rounded-2xl bg-[light-dark(var(--raised),rgb(0_0_0/0.28))] p-1",
        options.some(({ icon }) => icon) && "@container",
      )}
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
        <RadioButton
          key={option.value}
          value={option.value}
          className={classes(
            "relative flex min-h-11 min-w-0 flex-1 items-center justify-center gap-1.5 px-1 text-balance text-center font-bold text-muted transition-colors data-checked:text-ink",
            option.isLocked && "opacity-40",
          )}
          // Large text grows only as far as the labels fit side by side.
          style={{ fontSize: `min(0.875rem, max(14px, ${14 / options.length}vw))` }}
        >
          {option.icon && (
            <span aria-hidden className="@max-[19rem]:hidden text-lg">
              {option.icon}
            </span>
          )}
          {option.label}
        </RadioButton>
      ))}
    </RadioGroup>
  );
}
