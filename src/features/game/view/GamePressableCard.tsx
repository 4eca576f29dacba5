import type { ComponentPropsWithRef } from "react";
import { classes } from "../../../core/ui/classes";

/** A card that shrinks a little while it is pressed. */
export function GamePressableCard({ className, ...props }: ComponentPropsWithRef<"button">) {
  return (
    <button
      type="button"
      className={classes(
        "rounded-2xl transition duration-250 ease-[cubic-bezier(0.34,1.56,0.64,1)] not-disabled:active:-translate-y-0.5 not-disabled:active:scale-98",
        className,
      )}
      {...props}
    />
  );
}
