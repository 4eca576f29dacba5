import { RadioGroup } from "@base-ui/react/radio-group";
import type { ReactNode } from "react";
import { RadioButton } from "../../core/ui/widgets/RadioButton";

interface TileSelectorProps<Value> {
  title: string;
  value: Value;
  options: readonly { value: Value; icon: ReactNode; label: string }[];
  onChange: (value: Value) => void;
}

/** Radio buttons that look like tiles, each with an icon. */
export function TileSelector<Value extends string>({
  title,
  value,
  options,
  onChange,
}: TileSelectorProps<Value>) {
  return (
    <section className="@container">
      <h2 className="mb-2 px-1 font-bold text-muted text-sm">{title}</h2>
      <RadioGroup
        aria-label={title}
        value={value}
        onValueChange={onChange}
        className="grid @max-[11rem]:grid-cols-2 grid-cols-4 gap-2"
      >
        {options.map((option) => (
          <RadioButton
            key={option.value}
            value={option.value}
            className="flex min-h-16 flex-col items-center justify-center gap-1 text-balance rounded-2xl border-[1.5px] border-transparent bg-surface px-1 py-2 text-center font-medium text-[min(0.75rem,4vw)] text-muted shadow-card transition-colors duration-200 data-checked:border-brand data-checked:bg-brand-soft data-checked:font-bold data-checked:text-brand data-checked:shadow-none"
          >
            <span aria-hidden className="flex h-6 items-center text-xl">
              {option.icon}
            </span>
            {option.label}
          </RadioButton>
        ))}
      </RadioGroup>
    </section>
  );
}
