import { useState } from "react";
import { AppLogger } from "../../../core/AppLogger";
import type { AppNotification } from "../../../core/net/contract/notifications";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { notificationApiProvider, unreadNotificationCountProvider } from "./NotificationApi";
import { texts } from "./texts";

/** What the learner has done with a message since the page opened. */
type Change = "read" | "unread" | "deleted";

/** Returns the messages with the learner's changes since the page opened, and functions for more changes. */
export function useMessageChanges(messages: readonly AppNotification[] = []) {
  const navigator = useNavigator();
  const api = useAtomValue(notificationApiProvider);
  const countAgain = useSetAtom(unreadNotificationCountProvider);
  const [changes, setChanges] = useState<ReadonlyMap<number, Change>>(new Map());
  const shown = messages
    .filter(({ id }) => changes.get(id) !== "deleted")
    .map((each) => ({
      ...each,
      is_read: changes.has(each.id) ? changes.get(each.id) === "read" : each.is_read,
    }));

  const change = (ids: readonly number[], to?: Change) =>
    setChanges((before) => {
      const next = new Map(before);
      for (const id of ids) to ? next.set(id, to) : next.delete(id);
      return next;
    });

  /** An optimistic update: shows the change at once, and reverts it if the server refuses. */
  const attempt = async (
    ids: readonly number[],
    { to, request, failure }: { to: Change; request: () => Promise<void>; failure: Text },
  ): Promise<boolean> => {
    change(ids, to);
    try {
      await request();
      countAgain();
      return true;
    } catch (error) {
      AppLogger.warning("[Messages] The server refused a change", error);
      change(ids);
      AppToast.error(failure);
      return false;
    }
  };

  const markRead = ({ id }: AppNotification) =>
    attempt([id], { to: "read", request: () => api.markRead({ id }), failure: texts.notMarked });

  /** The server cannot mark messages as unread, so this only lasts until the page closes. */
  const toggleRead = (notification: AppNotification) =>
    notification.is_read ? change([notification.id], "unread") : markRead(notification);

  const markAllRead = async () => {
    const unread = shown.filter(({ is_read }) => !is_read).map(({ id }) => id);
    const isDone = await attempt(unread, {
      to: "read",
      request: () => api.markRead({ all: true }),
      failure: texts.notMarked,
    });
    if (isDone) AppToast.info(texts.allMarkedRead);
  };

  const remove = async (notification: AppNotification) => {
    const isSure = await navigator.confirm({
      title: texts.delete,
      body: texts.deleteQuestion(notification.title),
      confirm: commonTexts.delete,
      danger: true,
    });
    if (!isSure) return;
    const isDone = await attempt([notification.id], {
      to: "deleted",
      request: () => api.deleteNotification(notification.id),
      failure: texts.notDeleted,
    });
    if (isDone) AppToast.info(texts.deleted);
  };

  return { shown, markRead, toggleRead, markAllRead, remove };
}
