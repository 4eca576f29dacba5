import { classes } from "../../core/ui/classes";

/** A round picture with the first letter of the name. */
export function Avatar({ name, className }: { name: string; className?: string }) {
  const [letter = "U"] = name.trim();
  return (
    <span
      aria-hidden
      className={classes(
        "flex shrink-0 items-center justify-center rounded-full bg-brand-soft font-black text-2xl text-brand",
        className,
      )}
    >
      {letter.toUpperCase()}
    </span>
  );
}
