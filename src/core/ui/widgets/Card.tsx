import type { ComponentPropsWithRef } from "react";
import { classes } from "../classes";

/** A box for content that belongs together. With `onClick`, all of it is a button. */
export function Card({
  className,
  onClick,
  ...props
}: ComponentPropsWithRef<"div"> & ComponentPropsWithRef<"button">) {
  const look = "rounded-[1.25rem] border border-line/60 bg-surface shadow-card";
  return onClick ? (
    <button
      type="button"
      onClick={onClick}
      className={classes(look, "w-full p-4 text-left transition duration-150 active:scale-98", className)}
      {...props}
    />
  ) : (
    <div className={classes(look, "p-4", className)} {...props} />
  );
}
