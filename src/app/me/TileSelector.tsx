import type { ReactNode } from "react";
import { classes } from "../../core/ui/classes";

interface TileSelectorProps<Value> {
  title: string;
  value: Value;
  options: readonly { value: Value; icon: ReactNode; label: string }[];
  onChange: (value: Value) => void;
}

/** A few choices side by side, each a tile with its icon. */
export function TileSelector<Value extends string>({
  title,
  value,
  options,
  onChange,
}: TileSelectorProps<Value>) {
  return (
    <section className="@container">
      <h2 className="mb-2 px-1 font-bold text-muted text-sm">{title}</h2>
      <div role="radiogroup" aria-label={title} className="grid @max-[11rem]:grid-cols-2 grid-cols-4 gap-2">
        {options.map((option) => {
          const isSelected = option.value === value;
          return (
            <button
              key={option.value}
              type="button"
              role="radio"
              aria-checked={isSelected}
              onClick={() => onChange(option.value)}
              className={classes(
                "flex min-h-16 flex-col items-center justify-center gap-1 rounded-2xl border-[1.5px] px-1 py-2 text-center text-balance text-xs transition-colors duration-200",
                isSelected
                  ? "border-brand bg-brand-soft font-bold text-brand"
                  : "border-transparent bg-surface font-medium text-muted shadow-card",
              )}
            >
              <span aria-hidden className="flex h-6 items-center text-xl">
                {option.icon}
              </span>
              {option.label}
            </button>
          );
        })}
      </div>
    </section>
  );
}
