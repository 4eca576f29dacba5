import VerifiedIcon from "~icons/material-symbols/verified-rounded";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import type { Publisher } from "./Publisher";
import { texts } from "./texts";

interface PublisherNameProps {
  name: string;
  isVerified?: boolean;
  className?: string;
}

/** A creator's name, with a mark if the operators of the market have verified them. */
export function PublisherName({ name, isVerified, className }: PublisherNameProps) {
  const say = useText();
  return (
    <span className={classes("flex min-w-0 items-center gap-1 font-bold", className)}>
      <span className="line-clamp-2 min-w-0 break-words">{name || say(texts.creator)}</span>
      {isVerified && (
        <VerifiedIcon
          aria-hidden={false}
          role="img"
          aria-label={say(texts.verified)}
          className="shrink-0 text-brand"
        />
      )}
    </span>
  );
}

/** The creator's own title, and the badge that the market gave them. */
export function PublisherChips({ title, badgeTag }: Pick<Publisher, "title" | "badgeTag">) {
  if (!title && !badgeTag) return null;
  return (
    <span className="flex min-w-0 flex-wrap gap-1">
      {title && <Chip tone="brand">{title}</Chip>}
      {badgeTag && badgeTag !== title && <Chip tone="warning">{badgeTag}</Chip>}
    </span>
  );
}
