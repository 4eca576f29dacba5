import { appVersion } from "../../core/appVersion";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException } from "../../core/net/ApiException";
import { apiClientProvider, deviceInfoProvider } from "../../core/net/apiClientProvider";
import * as contract from "../../core/net/contract/support";
import { uploadFile } from "../../core/net/contract/uploads";
import type { DeviceInfoService } from "../../core/net/DeviceInfoService";
import { RequestIds } from "../../core/net/RequestIds";
import { service } from "../../core/state/service";

interface NewTicket {
  type: contract.FeedbackType;
  content: string;
  images: readonly string[];
  contact: string;
  attachDeviceInfo: boolean;
}

const longestTitle = 20;

/** Its first characters, never half of one. */
export function titleOf(content: string): string {
  const letters = [...new Intl.Segmenter().segment(content)];
  if (letters.length <= longestTitle) return content;
  return `${content.slice(0, letters[longestTitle]!.index)}...`;
}

/** Pictures that are sent again get another address. */
const withoutAddresses = <Request extends { images: readonly string[] }>(request: Request) => ({
  ...request,
  images: request.images.length,
});

/** What a learner writes to the people behind the app, and their answers. */
export class FeedbackApi {
  private readonly tickets = new RequestIds();
  private readonly replies = new RequestIds();

  constructor(
    private readonly client: ApiClient,
    private readonly device: DeviceInfoService,
  ) {}

  async fetchTickets(
    status: contract.FeedbackStatus | "all",
    signal?: AbortSignal,
  ): Promise<readonly contract.FeedbackTicket[]> {
    const filter = status === "all" ? {} : { status };
    const request = { page: 1, pageSize: 20, ...(await this.own()), ...filter };
    return (await this.client.call(contract.listTickets, request, { signal })).list;
  }

  async submit({ type, content, images, contact, attachDeviceInfo }: NewTicket): Promise<void> {
    const { device_name, os_type, os_version } = await this.device.deviceDescription();
    const request = {
      ...(await this.own()),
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

  /** Gives the address of the picture on the server. */
  async uploadImage(file: File): Promise<string> {
    const form = new FormData();
    form.append("file", file);
    form.append("biz_type", "feedback");
    // No answer begins before all is sent: a photo has a megabyte, and some networks take a minute for that.
    const patience = { answer: 90_000, piece: 30_000 };
    const { full_url, url } = await this.client.call(uploadFile, form, { patience });
    if (full_url || url) return full_url || url;
    throw new ApiException(0, { zh: "图片上传失败", en: "The image could not be uploaded" });
  }

  async fetchDetail(id: number, signal?: AbortSignal): Promise<contract.FeedbackTicket> {
    return this.client.call(contract.readTicket, { id, ...(await this.own()) }, { signal });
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
    const request = { feedback_id: id, content, images: [...images], ...(await this.own()) };
    await this.replies.send(withoutAddresses(request), (request_id) =>
      this.client.call(contract.replyToTicket, { ...request, request_id }),
    );
  }

  /** False where the server does not take the rating. */
  async rate(id: number, satisfaction: 1 | 5): Promise<boolean> {
    return (await this.client.call(contract.rateTicket, { id, satisfaction, ...(await this.own()) })).success;
  }

  private async own() {
    return { anonymous_id: (await this.device.deviceDescription()).device_id };
  }
}

export const feedbackApiProvider = service(
  "feedbackApiProvider",
  (get) => new FeedbackApi(get(apiClientProvider), get(deviceInfoProvider)),
);
