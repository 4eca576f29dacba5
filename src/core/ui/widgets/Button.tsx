import type { ComponentPropsWithRef, ReactNode } from "react";
import { classes } from "../classes";

export type ButtonKind = "primary" | "secondary" | "quiet" | "danger";

const looks: Record<ButtonKind, string> = {
  primary: "bg-brand text-on-brand shadow-sm",
  secondary: "bg-brand-soft text-brand",
  quiet: "usual:text-muted",
  danger: "bg-danger-soft text-danger",
};

interface ButtonProps extends ComponentPropsWithRef<"button"> {
  kind?: ButtonKind;
  /** Shows a spinner, and ignores further taps. */
  busy?: boolean;
  wide?: boolean;
  icon?: ReactNode;
}

export function Button({
  kind = "primary",
  busy,
  wide,
  icon,
  className,
  children,
  disabled,
  onClick,
  ...props
}: ButtonProps) {
  return (
    <button
      type="button"
      aria-busy={busy}
      disabled={disabled}
      // `disabled` would take the keyboard focus away.
      aria-disabled={busy || undefined}
      onClick={busy ? (event) => event.preventDefault() : onClick}
      className={classes(
        "inline-flex min-h-11 items-center justify-center rounded-2xl py-2 text-center font-bold text-sm usual:gap-2 usual:px-5 transition duration-150 active:scale-97 disabled:active:scale-100 aria-disabled:active:scale-100",
        looks[kind],
        wide && "w-full",
        (disabled || busy) && "opacity-55",
        className,
      )}
      {...props}
    >
      {busy ? <Spinner /> : icon}
      {children}
    </button>
  );
}

export function Spinner() {
  return (
    <span
      aria-hidden
      className="size-4 shrink-0 animate-spin rounded-full border-2 border-current border-r-transparent"
    />
  );
}
