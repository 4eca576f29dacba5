import { useMemo, useState } from "react";
import CheckAllIcon from "~icons/material-symbols/done-all-rounded";
import BellIcon from "~icons/material-symbols/notifications-outline-rounded";
import { AppLogger } from "../../../core/AppLogger";
import type { AppNotification } from "../../../core/net/contract/notifications";
import { atom, useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useText } from "../../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { type MessageTab, notificationApiProvider, unreadNotificationCountProvider } from "./NotificationApi";
import { NotificationCard } from "./NotificationCard";
import { NotificationSheet } from "./NotificationSheet";
import { actionOf } from "./notificationActions";
import { texts } from "./texts";

/** Reminders to study have no tab of their own. */
const tabs = ["all", "service", "system", "social"] as const satisfies readonly MessageTab[];

/** What the learner did with a message on this visit. */
type Change = "read" | "unread" | "deleted";

export function MessageCentrePage() {
  const say = useText();
  const navigator = useNavigator();
  const api = useAtomValue(notificationApiProvider);
  const countAgain = useSetAtom(unreadNotificationCountProvider);
  const shownTab = useMemo(() => atom<MessageTab>("all"), []);
  const [tab, setTab] = useAtom(shownTab);
  const messages = useMemo(
    () =>
      loaded(async (get, signal) => {
        const list = await api.fetchList(get(shownTab), signal);
        countAgain();
        return list;
      }),
    [api, shownTab, countAgain],
  );
  const [{ data }, reload] = useAtom(messages);
  const [changes, setChanges] = useState<ReadonlyMap<number, Change>>(new Map());
  const shown = (data ?? [])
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

  /** Shows the change at once, and takes it back where the server refuses. */
  const attempt = async (
    ids: readonly number[],
    { to, ask, refused }: { to: Change; ask: () => Promise<void>; refused: Text },
  ): Promise<boolean> => {
    change(ids, to);
    try {
      await ask();
      countAgain();
      return true;
    } catch (error) {
      AppLogger.warning("[Messages] The server refused a change", error);
      change(ids);
      AppToast.error(refused);
      return false;
    }
  };

  const markRead = ({ id }: AppNotification) =>
    attempt([id], { to: "read", ask: () => api.markRead({ id }), refused: texts.notMarked });

  /** The server knows no way back: unread again is a mark for this visit. */
  const toggleRead = (toggled: AppNotification) =>
    toggled.is_read ? change([toggled.id], "unread") : markRead(toggled);

  const markAllRead = async () => {
    const unread = shown.filter(({ is_read }) => !is_read).map(({ id }) => id);
    const isDone = await attempt(unread, {
      to: "read",
      ask: () => api.markRead({ all: true }),
      refused: texts.notMarked,
    });
    if (isDone) AppToast.info(texts.allMarkedRead);
  };

  const remove = async (gone: AppNotification) => {
    const isSure = await navigator.confirm({
      title: texts.delete,
      body: texts.deleteQuestion(gone.title),
      confirm: commonTexts.delete,
      danger: true,
    });
    if (!isSure) return;
    const isDone = await attempt([gone.id], {
      to: "deleted",
      ask: () => api.deleteNotification(gone.id),
      refused: texts.notDeleted,
    });
    if (isDone) AppToast.info(texts.deleted);
  };

  const open = (opened: AppNotification) => {
    // What it leads to does not wait for the server.
    if (!opened.is_read) markRead(opened);
    const action = actionOf(opened);
    if (action?.isDirect) {
      action.open(navigator);
      return;
    }
    navigator.showSheet((close) => (
      <NotificationSheet
        notification={opened}
        onDelete={() => {
          close();
          remove(opened);
        }}
        action={
          action && {
            label: action.label,
            run: () => {
              close();
              action.open(navigator);
            },
          }
        }
      />
    ));
  };

  return (
    <Page
      title={say(texts.title)}
      onRefresh={reload}
      actions={
        shown.length > 0 && (
          <button
            type="button"
            aria-label={say(texts.markAllRead)}
            onClick={markAllRead}
            className="flex min-h-11 items-center gap-1 px-2 font-bold text-brand text-sm"
          >
            <CheckAllIcon className="text-lg" />
            <span className="max-[359px]:hidden">{say(texts.markAllRead)}</span>
          </button>
        )
      }
      subheader={
        <ChipRow>
          {tabs.map((each) => (
            <ChoiceChip key={each} selected={each === tab} onTap={() => setTab(each)}>
              {say(texts[each])}
            </ChoiceChip>
          ))}
        </ChipRow>
      }
    >
      <div className="pt-2">
        <LoadedView of={messages}>
          {() =>
            shown.length === 0 ? (
              <EmptyState icon={<BellIcon />} title={say(texts.none)} body={say(texts.noneDetail)} />
            ) : (
              <div className="flex flex-col gap-2.5">
                {shown.map((each) => (
                  <NotificationCard
                    key={each.id}
                    notification={each}
                    actionLabel={actionOf(each)?.label ?? texts.viewDetails}
                    onOpen={() => open(each)}
                    onToggleRead={() => toggleRead(each)}
                    onDelete={() => remove(each)}
                  />
                ))}
              </div>
            )
          }
        </LoadedView>
      </div>
    </Page>
  );
}
