import { classes } from "../../core/ui/classes";

/** The first letter of a name. */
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
