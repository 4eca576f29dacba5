import { useState } from "react";
import { classes } from "../../core/ui/classes";

/** The creator's picture, or the first letter of the name. */
export function PublisherAvatar({
  name,
  avatar,
  className,
}: {
  name: string;
  avatar?: string;
  className: string;
}) {
  const [hasFailed, setFailed] = useState(false);
  return (
    <span
      aria-hidden
      className={classes(
        "flex shrink-0 items-center justify-center overflow-hidden rounded-full bg-brand-soft font-bold text-brand",
        className,
      )}
    >
      {avatar && !hasFailed ? (
        <img src={avatar} alt="" onError={() => setFailed(true)} className="size-full object-cover" />
      ) : (
        ([...name.trim()][0] ?? "?").toUpperCase()
      )}
    </span>
  );
}
