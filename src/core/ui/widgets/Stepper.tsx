import AddIcon from "~icons/material-symbols/add-rounded";
import RemoveIcon from "~icons/material-symbols/remove-rounded";
import { texts } from "../texts";
import { useText } from "../useText";
import { IconButton } from "./IconButton";

interface StepperProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  onChange: (value: number) => void;
  /** How the number is shown, with its unit. */
  format?: (value: number) => string;
}

export function Stepper({ label, value, min, max, step = 1, onChange, format = String }: StepperProps) {
  const say = useText();
  const button = "size-9 bg-raised text-lg";
  return (
    <div role="group" aria-label={label} className="flex items-center gap-1">
      <IconButton
        icon={<RemoveIcon />}
        label={`${label}: ${say(texts.less)}`}
        disabled={value <= min}
        onClick={() => onChange(Math.max(min, value - step))}
        className={button}
      />
      <output aria-live="polite" className="min-w-12 text-center font-bold text-ink text-md tabular-nums">
        {format(value)}
      </output>
      <IconButton
        icon={<AddIcon />}
        label={`${label}: ${say(texts.more)}`}
        disabled={value >= max}
        onClick={() => onChange(Math.min(max, value + step))}
        className={button}
      />
    </div>
  );
}
