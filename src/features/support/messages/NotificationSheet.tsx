import type { AppNotification } from "../../../core/net/contract/notifications";
import type { Text } from "../../../core/text/Text";
import { commonTexts } from "../../../core/ui/commonTexts";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { notificationIcon, notificationTones, timeOf, typeLabelOf } from "./notificationLooks";

interface NotificationSheetProps {
  notification: AppNotification;
  onDelete: () => void;
  /** The link of the message, if it has one. */
  action?: { label: Text; run: () => void };
}

/** The full text of a message. */
export function NotificationSheet({ notification, onDelete, action }: NotificationSheetProps) {
  const say = useText();
  return (
    <Sheet
      title={notification.title}
      footer={
        <>
          <Button kind="danger" wide onClick={onDelete}>
            {say(commonTexts.delete)}
          </Button>
          {action && (
            <Button wide onClick={action.run}>
              {say(action.label)}
            </Button>
          )}
        </>
      }
    >
      <div className="mb-3 flex items-center justify-between gap-2">
        <Chip tone={notificationTones[notification.category]} icon={notificationIcon(notification)}>
          {say(typeLabelOf(notification))}
        </Chip>
        <time className="text-muted text-xs tabular-nums">{timeOf(notification)}</time>
      </div>
      <p
        ref={scrolledByKey}
        data-selectable
        className="max-h-[45dvh] overflow-y-auto whitespace-pre-line break-words rounded-2xl bg-raised/60 p-4 text-sm leading-relaxed"
      >
        {notification.content || notification.summary}
      </p>
    </Sheet>
  );
}
