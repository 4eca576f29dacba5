import { appVersion } from "../../core/appVersion";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException, UnauthorizedException } from "../../core/net/ApiException";
import { accessTokenUid } from "../../core/net/accessToken";
import { apiClientProvider, deviceInfoProvider } from "../../core/net/apiClientProvider";
import * as contract from "../../core/net/contract/support";
import { uploadFile } from "../../core/net/contract/uploads";
import type { DeviceInfoService } from "../../core/net/DeviceInfoService";
import { IdempotencyKeys } from "../../core/net/IdempotencyKeys";
import { service } from "../../core/state/service";

interface NewTicket {
  type: contract.FeedbackType;
  content: string;
  images: readonly string[];
  contact: string;
  attachDeviceInfo: boolean;
}

const maxTitleLength = 20;

/** Cuts between visible characters, so that no emoji is split. */
export function titleOf(content: string): string {
  // Firefox 115 has no `Segmenter`, and may split one.
  const letters = Intl.Segmenter
    ? Array.from(new Intl.Segmenter().segment(content), ({ segment }) => segment)
    : Array.from(content);
  return letters.length <= maxTitleLength ? content : `${letters.slice(0, maxTitleLength).join("")}...`;
}

/** What identifies a retry: uploading the pictures again gives them new URLs, so only their number counts. */
const withoutAddresses = <Request extends { images: readonly string[] }>(request: Request) => ({
  ...request,
  images: request.images.length,
});

/** Sends and fetches support tickets with their replies. */
export class FeedbackApi {
  private readonly tickets = new IdempotencyKeys();
  private readonly replies = new IdempotencyKeys();

  constructor(
    private readonly client: ApiClient,
    private readonly device: DeviceInfoService,
  ) {}

  async fetchTickets(
    status: contract.FeedbackStatus | "all",
    signal?: AbortSignal,
  ): Promise<readonly contract.FeedbackTicket[]> {
    const filter = status === "all" ? {} : { status };
    const request = { page: 1, pageSize: 20, ...(await this.identity()), ...filter };
    return (await this.client.call(contract.listTickets, request, { signal })).list;
  }

  async submit({ type, content, images, contact, attachDeviceInfo }: NewTicket): Promise<void> {
    const { device_name, os_type, os_version } = await this.device.deviceDescription();
    const request = {
      ...(await this.identity()),
      feedback_type: type,
      title: titleOf(content),
      content,
      images: [...images],
      app_version: appVersion,
      ...(contact && { contact_info: contact }),
      ...(attachDeviceInfo && { device_model: device_name, os_version: `${os_type} ${os_version}`.trim() }),
    };
    await this.tickets.send(withoutAddresses(request), (request_id) =>
      this.client.call(contract.submitTicket, { ...request, request_id }),
    );
  }

  /**
   * Returns the URLs of the pictures on the server. An upload can take minutes. Throws if the learner has
   * signed out meanwhile, or the next person on this phone could read the message.
   */
  async uploadImages(files: readonly File[]): Promise<string[]> {
    const uid = accessTokenUid(this.client.accessToken);
    const urls: string[] = [];
    for (const file of files) urls.push(await this.uploadImage(file));
    if (uid !== 0 && accessTokenUid(this.client.accessToken) !== uid)
      throw new UnauthorizedException({ zh: "账号已退出登录", en: "You have logged out" });
    return urls;
  }

  private async uploadImage(file: File): Promise<string> {
    const form = new FormData();
    form.append("file", file);
    form.append("biz_type", "feedback");
    // The response starts after the upload, and a photo of a megabyte can take a minute.
    const timeouts = { response: 90_000, chunk: 30_000 };
    const { full_url, url } = await this.client.call(uploadFile, form, { timeouts });
    if (full_url || url) return full_url || url;
    throw new ApiException(0, { zh: "图片上传失败", en: "The image could not be uploaded" });
  }

  async fetchDetail(id: number, signal?: AbortSignal): Promise<contract.FeedbackTicket> {
    return this.client.call(contract.readTicket, { id, ...(await this.identity()) }, { signal });
  }

  async reply({
    id,
    content,
    images,
  }: {
    id: number;
    content: string;
    images: readonly string[];
  }): Promise<void> {
    const request = { feedback_id: id, content, images: [...images], ...(await this.identity()) };
    await this.replies.send(withoutAddresses(request), (request_id) =>
      this.client.call(contract.replyToTicket, { ...request, request_id }),
    );
  }

  /** Returns whether the server has accepted the rating. */
  async rate(id: number, satisfaction: 1 | 5): Promise<boolean> {
    return (await this.client.call(contract.rateTicket, { id, satisfaction, ...(await this.identity()) }))
      .success;
  }

  private async identity() {
    return { anonymous_id: (await this.device.deviceDescription()).device_id };
  }
}

export const feedbackApiProvider = service(
  "feedbackApiProvider",
  (get) => new FeedbackApi(get(apiClientProvider), get(deviceInfoProvider)),
);
