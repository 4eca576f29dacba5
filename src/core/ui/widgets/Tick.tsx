import CheckIcon from "~icons/material-symbols/check-rounded";
import { classes } from "../classes";

/** The box of a checkbox. Items that are selected as a whole show it alone. */
export const Tick = ({ isOn }: { isOn: boolean }) => (
  <span
    aria-hidden
    className={classes(
      "flex size-5.5 shrink-0 items-center justify-center rounded-lg border-2 text-lg text-on-brand transition-colors",
      isOn ? "border-brand bg-brand" : "border-muted/50",
    )}
  >
    {isOn && <CheckIcon />}
  </span>
);
