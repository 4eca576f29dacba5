import { joinBytes } from "../text/joinBytes";
import type { Text } from "../text/Text";
import { ApiException, networkErrorCodes } from "./ApiException";

const texts = {
  timeout: {
    zh: "网络请求超时，请稍后再试",
    en: "The server did not answer in time. Please try again later.",
  },
  noConnection: {
    zh: "网络连接失败，请检查网络",
    en: "No connection to the server. Please check your network.",
  },
  cancelled: { zh: "网络请求已取消", en: "The request was cancelled" },
} satisfies Record<string, Text>;

/** Timeouts in milliseconds. */
export interface Timeouts {
  /** Until the response starts. */
  readonly response: number;
  /** Then until each further chunk. */
  readonly chunk: number;
}

export const defaultTimeouts: Timeouts = { response: 20_000, chunk: 10_000 };

interface Wait {
  signal: AbortSignal | undefined;
  ms: number;
  abort: () => void;
}

/** Waits with a timeout, and turns every failure into an `ApiException`. */
async function withTimeout<Value>(work: Promise<Value>, { signal, ms, abort }: Wait): Promise<Value> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new ApiException(networkErrorCodes.timeout, texts.timeout));
      abort();
    }, ms);
  });
  try {
    return await Promise.race([work, timeout]);
  } catch (error) {
    if (error instanceof ApiException) throw error;
    // Browsers give no details: a missing network, an invalid certificate and a CORS error look the same.
    throw signal?.aborted
      ? new ApiException(networkErrorCodes.failed, texts.cancelled)
      : new ApiException(networkErrorCodes.noConnection, texts.noConnection);
  } finally {
    clearTimeout(timer);
  }
}

interface FetchOptions extends RequestInit {
  url: string;
  timeouts?: Timeouts;
  signal?: AbortSignal;
  fetch: typeof fetch;
}

/** A response whose body is still arriving. `chunks` and `events` can read it once. */
export class ServerResponse {
  private whole: Uint8Array | undefined;

  private constructor(
    readonly status: number,
    readonly headers: Headers,
    private readonly body: ReadableStream<Uint8Array> | null,
    private readonly wait: Wait,
  ) {}

  static async fetch({
    url,
    timeouts = defaultTimeouts,
    signal,
    fetch,
    ...init
  }: FetchOptions): Promise<ServerResponse> {
    const controller = new AbortController();
    const abort = () => controller.abort();
    signal?.addEventListener("abort", abort, { once: true });
    if (signal?.aborted) abort();
    const wait = { signal, ms: timeouts.response, abort };
    const response = await withTimeout(fetch(url, { ...init, signal: controller.signal }), wait);
    return new ServerResponse(response.status, response.headers, response.body, {
      ...wait,
      ms: timeouts.chunk,
    });
  }

  /** In milliseconds. Set if an overloaded server has refused the request, so a retry is safe. */
  get retryAfter(): number | undefined {
    const seconds = this.status === 503 && Number(this.headers.get("retry-after"));
    return seconds ? seconds * 1000 : undefined;
  }

  get isSuccess() {
    return this.status >= 200 && this.status < 300;
  }

  get type() {
    const [type = ""] = (this.headers.get("content-type") ?? "").split(";");
    return type.trim().toLowerCase();
  }

  async *chunks(): AsyncGenerator<Uint8Array> {
    if (this.whole) {
      yield this.whole;
      return;
    }
    const reader = this.body?.getReader();
    if (!reader) return;
    try {
      for (;;) {
        const { done, value } = await withTimeout(reader.read(), this.wait);
        if (done) return;
        yield value;
      }
    } finally {
      reader.cancel().catch(() => {});
    }
  }

  /** `whole` is undefined if the server does not send the length. */
  async bytes(onProgress?: (received: number, whole: number | undefined) => void): Promise<Uint8Array> {
    if (this.whole) return this.whole;
    const length = Number(this.headers.get("content-length")) || undefined;
    const pieces: Uint8Array[] = [];
    let received = 0;
    for await (const piece of this.chunks()) {
      pieces.push(piece);
      received += piece.length;
      onProgress?.(received, length);
    }
    this.whole = joinBytes(pieces);
    return this.whole;
  }

  async text(): Promise<string> {
    return new TextDecoder().decode(await this.bytes());
  }

  /** The data of each server-sent event, as soon as it is complete. */
  async *events(): AsyncGenerator<string> {
    const decoder = new TextDecoder();
    let incompleteEvent = "";
    for await (const piece of this.chunks()) {
      const events = (incompleteEvent + decoder.decode(piece, { stream: true }))
        .replaceAll("\r\n", "\n")
        .split("\n\n");
      incompleteEvent = events.pop()!;
      for (const event of events) {
        const lines = event.split("\n").filter((line) => line.startsWith("data:"));
        if (lines.length > 0) yield lines.map((line) => line.slice(5).replace(/^ /, "")).join("\n");
      }
    }
  }
}
