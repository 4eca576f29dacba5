import { classes } from "../classes";

interface ProgressBarProps {
  label: string;
  /** From 0 to 1. */
  value: number;
  className?: string;
}

export function ProgressBar({ label, value, className }: ProgressBarProps) {
  const percent = 100 * Math.min(Math.max(value, 0), 1);
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(percent)}
      className={classes("h-2 overflow-hidden rounded-full usual:bg-raised forced-colors:border", className)}
    >
      <div
        className="h-full rounded-full bg-brand forced-color-adjust-none transition-transform duration-300"
        // Moved instead of scaled, so that its end stays round.
        style={{ transform: `translateX(${percent - 100}%)` }}
      />
    </div>
  );
}
