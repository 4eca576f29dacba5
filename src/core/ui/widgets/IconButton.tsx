import type { ComponentPropsWithRef, ReactNode } from "react";
import { classes } from "../classes";

interface IconButtonProps extends Omit<ComponentPropsWithRef<"button">, "children"> {
  icon: ReactNode;
  /** The name for screen readers. */
  label: string;
}

export function IconButton({ icon, label, className, ...props }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      className={classes(
        "inline-flex shrink-0 items-center justify-center rounded-full transition usual:size-[min(2.75rem,46px)] usual:text-[1.375rem] usual:text-ink duration-150 active:scale-92 active:bg-raised disabled:opacity-40",
        className,
      )}
      {...props}
    >
      {icon}
    </button>
  );
}
