import { useEffect, useRef } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import RemoveIcon from "~icons/material-symbols/remove-rounded";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { readWholeNumber, useTypedValue } from "../useTypedValue";
import { IconButton } from "./IconButton";

interface StepperProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  onChange: (value: number) => void;
}

/** A number that can be typed, between buttons that decrease and increase it. */
export function Stepper({ label, value, min, max, step = 1, onChange }: StepperProps) {
  const say = useText();
  const change = (next: number) => onChange(Math.min(Math.max(next, min), max));
  const less = useRepeat(() => change(value - step), value > min);
  const more = useRepeat(() => change(value + step), value < max);
  const field = useTypedValue({ value, read: readWholeNumber, onChange: change });
  const button = "bg-raised text-lg";
  return (
    <div role="group" aria-label={label} className="flex items-center gap-1">
      <IconButton
        icon={<RemoveIcon />}
        label={`${label}: ${say(commonTexts.less)}`}
        disabled={value <= min}
        {...less}
        className={button}
      />
      <input
        type="text"
        inputMode="numeric"
        enterKeyHint="done"
        aria-label={label}
        {...field}
        onChange={(event) => field.onChange(event.target.value)}
        onFocus={(event) => event.target.select()}
        className="h-11 w-13 rounded-xl bg-transparent text-center font-bold text-ink text-sm tabular-nums outline-none focus:bg-raised"
      />
      <IconButton
        icon={<AddIcon />}
        label={`${label}: ${say(commonTexts.more)}`}
        disabled={value >= max}
        {...more}
        className={button}
      />
    </div>
  );
}

const holdMs = 400;
const repeatMs = 60;

/** Runs the action once for a tap, or repeatedly while the button is held, as long as it is allowed. */
function useRepeat(action: () => void, isAllowed: boolean) {
  const latest = useRef({ action, isAllowed });
  latest.current = { action, isAllowed };
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const hasRepeated = useRef(false);
  const stop = () => clearTimeout(timer.current);
  useEffect(() => () => clearTimeout(timer.current), []);
  const repeat = () => {
    if (!latest.current.isAllowed) return;
    hasRepeated.current = true;
    latest.current.action();
    timer.current = setTimeout(repeat, repeatMs);
  };
  return {
    onPointerDown: () => {
      hasRepeated.current = false;
      timer.current = setTimeout(repeat, holdMs);
    },
    onPointerUp: stop,
    onPointerLeave: stop,
    onPointerCancel: stop,
    onContextMenu: (event: { preventDefault(): void }) => event.preventDefault(),
    onClick: () => {
      if (!hasRepeated.current) action();
      hasRepeated.current = false;
    },
  };
}
