import ForwardIcon from "~icons/material-symbols/chevron-right-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import ReadIcon from "~icons/material-symbols/mark-email-read-outline-rounded";
import UnreadIcon from "~icons/material-symbols/mark-email-unread-outline-rounded";
import type { AppNotification } from "../../../core/net/contract/notifications";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { removingOne } from "../../../core/ui/doubleTap";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { notificationIcon, notificationTones, timeOf, typeLabelOf } from "./notificationLooks";
import { texts } from "./texts";

interface NotificationCardProps {
  notification: AppNotification;
  actionLabel: Text;
  onOpen: () => void;
  onToggleRead: () => void;
  onDelete: () => void;
}

export function NotificationCard({
  notification,
  actionLabel,
  onOpen,
  onToggleRead,
  onDelete,
}: NotificationCardProps) {
  const say = useText();
  const { is_read: isRead, title, summary, category } = notification;
  return (
    <article
      className={classes(
        "relative rounded-[1.25rem] border bg-surface p-4 pb-1.5 shadow-card",
        isRead ? "border-line/60" : "border-brand/40",
      )}
    >
      <div className="flex items-center gap-2">
        <Chip tone={notificationTones[category]} icon={notificationIcon(notification)}>
          {say(typeLabelOf(notification))}
        </Chip>
        {!isRead && (
          <span
            role="img"
            aria-label={say(texts.unread)}
            className="size-2 shrink-0 rounded-full bg-accent"
          />
        )}
        <time className="ml-auto shrink-0 text-muted text-xs tabular-nums">{timeOf(notification)}</time>
      </div>
      <h2 className={classes("mt-2 break-words text-base", isRead ? "font-semibold" : "font-bold")}>
        {title}
      </h2>
      {summary && <p className="mt-0.5 line-clamp-2 break-words text-muted text-sm">{summary}</p>}
      <div className="mt-2 flex items-center border-line/60 border-t pt-1">
        {/* `after:` extends the button over the whole card, below the other buttons. */}
        <button
          type="button"
          onClick={onOpen}
          className="flex min-h-11 flex-1 items-center font-bold text-brand text-sm after:absolute after:inset-0 after:rounded-[1.25rem]"
        >
          {say(actionLabel)}
          <ForwardIcon className="text-lg" />
        </button>
        <IconButton
          icon={isRead ? <UnreadIcon /> : <ReadIcon />}
          label={say(isRead ? texts.markUnread : texts.markRead)}
          onClick={onToggleRead}
          className="relative z-1 text-muted"
        />
        <IconButton
          icon={<DeleteIcon />}
          label={say(commonTexts.delete)}
          onClick={removingOne(onDelete)}
          className="relative z-1 -mr-2 text-muted"
        />
      </div>
    </article>
  );
}
