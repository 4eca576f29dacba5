import { useMemo } from "react";
import CheckAllIcon from "~icons/material-symbols/done-all-rounded";
import BellIcon from "~icons/material-symbols/notifications-outline-rounded";
import { accountUid } from "../../../core/net/accountUid";
import type { AppNotification } from "../../../core/net/contract/notifications";
import { atom, useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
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
import { useMessageChanges } from "./useMessageChanges";

/** Study reminders have no tab of their own. */
const tabs = ["all", "service", "system", "social"] as const satisfies readonly MessageTab[];

/** Remounts after a login, since each account has its own messages. */
export function MessageCentrePage() {
  return <Messages key={useAtomValue(accountUid)} />;
}

function Messages() {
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
  const { shown, markRead, toggleRead, markAllRead, remove } = useMessageChanges(data);

  const open = (notification: AppNotification) => {
    // Not awaited, so that the target opens at once.
    if (!notification.is_read) markRead(notification);
    const action = actionOf(notification);
    if (action?.isDirect) {
      action.open(navigator);
      return;
    }
    navigator.showSheet((close) => (
      <NotificationSheet
        notification={notification}
        onDelete={() => {
          close();
          remove(notification);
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
