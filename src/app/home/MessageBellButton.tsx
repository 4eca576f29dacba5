import BellIcon from "~icons/material-symbols/notifications-outline-rounded";
import { useText } from "../../core/ui/useText";
import "./MessageBellButton.css";
import { texts } from "./texts";

/** The bell swings while there are unread messages. */
export function MessageBellButton({ unreadCount, onTap }: { unreadCount: number; onTap: () => void }) {
  const say = useText();
  return (
    <button
      type="button"
      aria-label={say(texts.messages(unreadCount))}
      onClick={onTap}
      className="relative flex size-9 shrink-0 items-center justify-center rounded-full bg-surface text-[20px] shadow-card transition duration-150 after:absolute after:-inset-1 active:scale-92"
    >
      <BellIcon className={unreadCount > 0 ? "message-bell" : undefined} />
      {unreadCount > 0 && (
        <span
          aria-hidden
          className="absolute -top-0.5 -right-0.5 min-w-4 rounded-full bg-[#e11d48] px-1.25 py-px text-center font-bold text-[10px] text-white tabular-nums leading-3.5"
        >
          {unreadCount > 99 ? "99+" : unreadCount}
        </span>
      )}
    </button>
  );
}
