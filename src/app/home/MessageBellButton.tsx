import BellIcon from "~icons/material-symbols/notifications-outline-rounded";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import "./MessageBellButton.css";
import { texts } from "../texts";

interface MessageBellButtonProps {
  unreadCount: number;
  onTap: () => void;
}

/** Opens the messages, and rings while some are unread. */
export function MessageBellButton({ unreadCount, onTap }: MessageBellButtonProps) {
  const say = useText();
  const hasUnread = unreadCount > 0;
  return (
    <span className="relative inline-flex">
      <IconButton
        icon={<BellIcon className={hasUnread ? "message-bell-swing" : undefined} />}
        label={say(texts.messages(unreadCount))}
        onClick={onTap}
      />
      {hasUnread && (
        <span
          aria-hidden
          className="pointer-events-none absolute top-0.5 right-0 min-w-4 rounded-full bg-[#dc2626] px-1.25 py-px text-center font-bold text-[0.594rem] text-white"
        >
          {unreadCount < 100 ? unreadCount : "99+"}
        </span>
      )}
    </span>
  );
}
