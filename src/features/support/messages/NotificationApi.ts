import type { ApiClient } from "../../../core/net/ApiClient";
import { ApiException } from "../../../core/net/ApiException";
import { isLoggedInProvider } from "../../../core/net/AuthNotifier";
import { apiClientProvider, deviceInfoProvider } from "../../../core/net/apiClientProvider";
import * as contract from "../../../core/net/contract/notifications";
import type { DeviceInfoService } from "../../../core/net/DeviceInfoService";
import { loadedForAccount } from "../../../core/net/loadedForAccount";
import { service } from "../../../core/state/service";
import { presentTimeProvider } from "../../../core/state/todayProvider";
import { HasWrittenNotifier } from "../HasWrittenNotifier";

export type MessageTab = contract.NotificationCategory | "all";

/** The messages of the account, or of this phone for a guest. All errors reach the caller. */
export class NotificationApi {
  constructor(
    private readonly client: ApiClient,
    private readonly device: DeviceInfoService,
  ) {}

  async fetchList(category: MessageTab, signal?: AbortSignal): Promise<readonly contract.AppNotification[]> {
    const request = {
      category,
      page: 1,
      pageSize: 20,
      utc_offset: -new Date().getTimezoneOffset(),
      ...(await this.identity()),
    };
    return (await this.client.call(contract.listNotifications, request, { signal })).list;
  }

  async fetchUnreadCount(signal?: AbortSignal): Promise<number> {
    const options = { signal, isBackground: true };
    return (await this.client.call(contract.countUnread, await this.identity(), options)).unread_count;
  }

  async markRead(which: { id: number } | { all: true }): Promise<void> {
    const request = { id: 0, all: false, ...which, ...(await this.identity()) };
    throwIfRefused(await this.client.call(contract.markNotificationRead, request));
  }

  async deleteNotification(id: number): Promise<void> {
    throwIfRefused(await this.client.call(contract.deleteNotification, { id, ...(await this.identity()) }));
  }

  private async identity() {
    return { anonymous_id: (await this.device.deviceDescription()).device_id };
  }
}

function throwIfRefused({ success }: { success: boolean }) {
  if (success) return;
  throw new ApiException(0, { zh: "服务器未能完成这个操作", en: "The server couldn't complete this" });
}

export const notificationApiProvider = service(
  "notificationApiProvider",
  (get) => new NotificationApi(get(apiClientProvider), get(deviceInfoProvider)),
);

/**
 * The number of unread messages. Reloads when the learner returns to the app, and when it is set. Guests who
 * have never written to support get no messages, so the server is not told of their phone.
 */
export const unreadNotificationCountProvider = loadedForAccount(async (get, signal) => {
  get(presentTimeProvider);
  if (!get(isLoggedInProvider) && !get(HasWrittenNotifier)) return 0;
  return get(notificationApiProvider).fetchUnreadCount(signal);
});
