import * as v from "valibot";
import { AppLogger } from "../AppLogger";
import { isJsonMap, type JsonMap } from "../text/JsonCodec";
import type { Text } from "../text/Text";
import { ApiException, isAboutSignature, networkErrorCodes, UnauthorizedException } from "./ApiException";
import { accessTokenExpiresSoon } from "./accessToken";
import { logNoResponse, logResponse } from "./apiLog";
import { refresh } from "./contract/account";
import { apiBase, type Endpoint, pathFor } from "./contract/endpoint";
import type { RequestSigner } from "./contract/RequestSigner";
import { fetchWithProgress } from "./fetchWithProgress";
import { defaultTimeouts, ServerResponse, type Timeouts } from "./ServerResponse";
import { normalizeApiPath, resolveServerUrl } from "./serverPaths";

const texts = {
  invalidResponse: {
    zh: "响应数据格式错误",
    en: "The server's reply can't be read. If this Wi-Fi has a login page, log in there first.",
  },
  expired: { zh: "登录已过期，请重新登录", en: "Your login has expired. Please log in again." },
  status: (status: number) => ({
    zh: `服务器响应异常 (${status})`,
    en: `The server answered with an error (${status})`,
  }),
  tooMany: { zh: "操作过于频繁，请稍后再试", en: "Too many requests. Please try again later." },
  refused: { zh: "请求被拒绝 (403)", en: "The request was refused (403)" },
};

export interface RequestOptions {
  headers?: Record<string, string>;
  signal?: AbortSignal;
  timeouts?: Timeouts;
  /** Called with the sent part of a large body, from 0 to 1. */
  onUploadProgress?: (share: number) => void;
  /** Not started by the learner, so no login page opens if the login has expired. */
  isBackground?: boolean;
}

interface ServerRequest extends RequestOptions {
  method: "GET" | "POST";
  /** The path of an endpoint, or a full URL, also on another host. */
  path: string;
  query?: Readonly<Record<string, unknown>>;
  /** A form, or a value that is sent as JSON. */
  body?: unknown;
  /** The response is a file, a text or a stream, without the usual JSON around it. */
  isRaw?: boolean;
}

interface ApiResponse {
  message: string;
  data: unknown;
}

interface ApiClientOptions {
  origin: string;
  signer: RequestSigner;
  now: () => number;
  fetch?: typeof fetch;
}

/** The tokens of one login. A refresh changes this object; signing in or out replaces it. */
interface Login {
  access?: string;
  refresh?: string;
  refreshing?: Promise<boolean>;
}

/** A response, with its body if that is JSON. */
interface ReadResponse {
  response: ServerResponse;
  json?: unknown;
}

const authPaths = ["/auth/login", "/auth/register", "/auth/logout", "/auth/refresh"];
const isAuthPath = (path: string) => authPaths.some((auth) => path.includes(auth));

const expiredCodes: readonly unknown[] = [61, 401, -401];
const expiredPhrases = ["未登录", "请先登录", "登录已失效", "login timeout"];

const hour = 3600_000;
/** How long requests to an overloaded server are retried, in milliseconds. Then the learner sees an error. */
const maxRetryMs = 30_000;
/** A restart of the server takes a second or two. */
const restartMs = 2000;

const messageOf = (json: unknown) => {
  const message = isJsonMap(json) ? (json.message ?? json.msg) : undefined;
  return typeof message === "string" ? message : "";
};

/** The message of a response which says that the login has expired. `undefined` for all others. */
function expiryOf({ response, json }: ReadResponse): Text | string | undefined {
  const message = messageOf(json);
  const isExpired =
    response.status === 401 ||
    (isJsonMap(json) &&
      (expiredCodes.includes(json.code) ||
        (json.code === -1 && expiredPhrases.some((phrase) => message.includes(phrase)))));
  return isExpired ? message || texts.expired : undefined;
}

/**
 * Whether the server itself refuses to refresh this login. Any other failure, such as a weak network or the
 * login page of a hotel's Wi-Fi, must not sign the learner out.
 */
function isRefreshRefused({ response, json }: ReadResponse): boolean {
  if (!isJsonMap(json)) return false;
  if (!response.isSuccess) return [400, 401, 403].includes(response.status);
  if (typeof json.code !== "number") return false;
  return json.code !== 0 && !(json.code >= 500 && json.code <= 599);
}

/** Sends the app's requests: signs them, refreshes the login, and retries. Failures are `ApiException`s. */
export class ApiClient {
  /** Requests compare this object to notice that the learner has signed in or out since they started. */
  private login: Login = {};

  /** Called when a login cannot be refreshed. */
  onSessionExpired: ((request: Pick<RequestOptions, "isBackground">) => void) | undefined;
  /** Called with the message of a 403. */
  onForbidden: ((message: Text | string) => void) | undefined;
  onTokensRefreshed: ((tokens: { access: string; refresh: string }) => Promise<void>) | undefined;

  /** Requests wait until the stored tokens have been read. */
  tokensLoaded: Promise<unknown> | undefined;

  /** Server time minus phone time, in milliseconds. The clock of a phone may be wrong by any amount. */
  private serverAhead = 0;

  /** The language of the texts that the server sends. */
  locale: () => Intl.Locale = () => new Intl.Locale("zh-CN");

  constructor(private readonly options: ApiClientOptions) {}

  get accessToken() {
    return this.login.access;
  }

  get refreshToken() {
    return this.login.refresh;
  }

  setTokens({ access, refresh }: { access?: string; refresh?: string }) {
    this.login = { access: access || undefined, refresh: refresh || undefined };
  }

  clearTokens() {
    this.login = {};
  }

  /** Calls an endpoint, and validates the response with its schema. */
  async call<Route extends Endpoint>(
    endpoint: Route,
    request: v.InferInput<Route["request"]>,
    options: RequestOptions = {},
  ): Promise<v.InferOutput<Route["data"]>> {
    const { method, data: schema } = endpoint;
    const path = pathFor(endpoint, request);
    const response =
      method === "GET"
        ? await this.get(path, { ...options, query: request as ServerRequest["query"] })
        : await this.post(path, { ...options, body: request });
    const parsed = v.safeParse(schema, response.data);
    if (parsed.success) return parsed.output as v.InferOutput<Route["data"]>;
    if (response.data === undefined) throw new ApiException(networkErrorCodes.noData, response.message);
    AppLogger.warning(`[API] The response of ${path} does not match its schema: ${parsed.issues[0].message}`);
    throw new ApiException(networkErrorCodes.invalidResponse, texts.invalidResponse);
  }

  get(path: string, options: RequestOptions & Pick<ServerRequest, "query"> = {}): Promise<ApiResponse> {
    return this.requestJson({ method: "GET", path, ...options });
  }

  post(path: string, options: RequestOptions & Pick<ServerRequest, "body"> = {}): Promise<ApiResponse> {
    return this.requestJson({ method: "POST", path, ...options });
  }

  /** Requests a file, a plain text or an event stream. Other hosts get neither the login nor a signature. */
  async open(request: Omit<ServerRequest, "isRaw">): Promise<ServerResponse> {
    const result = await this.sendWithLogin({ ...request, isRaw: true });
    if (!result.response.isSuccess) throw this.failureOf(request, result);
    // No file is a web page: this is the login page of a hotel's Wi-Fi.
    if (result.response.type === "text/html")
      throw new ApiException(networkErrorCodes.invalidResponse, texts.invalidResponse);
    // Our server refuses requests with JSON, even if they were for a file.
    if (isJsonMap(result.json) && typeof result.json.code === "number") this.parseEnvelope(result.json);
    return result.response;
  }

  /**
   * Refreshes the access token, once for all requests that wait for it. Returns false if there is no refresh
   * token, if the server refuses it, or if the learner has signed out meanwhile. Throws on other failures.
   */
  private refreshTokens(login: Login): Promise<boolean> {
    login.refreshing ??= this.requestTokens(login).finally(() => {
      login.refreshing = undefined;
    });
    return login.refreshing;
  }

  private async requestTokens(login: Login): Promise<boolean> {
    if (!login.refresh) return false;
    const request = { method: "POST", path: refresh.path, body: { refresh_token: login.refresh } } as const;
    const result = await this.sendWithBackoff(request);
    if (login !== this.login || isRefreshRefused(result)) return false;
    if (!result.response.isSuccess) throw this.failureOf(request, result);
    const tokens = v.safeParse(refresh.data, this.parseEnvelope(result.json).data);
    if (!tokens.success) throw new ApiException(networkErrorCodes.invalidResponse, texts.invalidResponse);
    const { accessToken: access, refreshToken } = tokens.output;
    login.access = access;
    login.refresh = refreshToken || login.refresh;
    await this.onTokensRefreshed?.({ access, refresh: login.refresh }).catch((error) =>
      AppLogger.warning("[API] The refreshed tokens could not be stored", error),
    );
    return true;
  }

  private async requestJson(request: ServerRequest): Promise<ApiResponse> {
    const result = await this.sendWithLogin(request);
    if (!result.response.isSuccess) throw this.failureOf(request, result);
    return this.parseEnvelope(result.json);
  }

  private parseEnvelope(json: unknown): ApiResponse {
    if (!isJsonMap(json)) throw new ApiException(networkErrorCodes.invalidResponse, texts.invalidResponse);
    const code = typeof json.code === "number" ? json.code : -1;
    const message = messageOf(json);
    if (code === 0) return { message, data: json.data ?? undefined };
    if (code === 401 || code === -401) throw new UnauthorizedException(message || texts.expired);
    throw new ApiException(code, message, json.data);
  }

  /** The exception for a response with an error status. */
  private failureOf({ path }: ServerRequest, { response, json }: ReadResponse): ApiException {
    const { status } = response;
    const message = messageOf(json);
    if (status === 403) this.onForbidden?.(message || texts.refused);
    if (isJsonMap(json) && message && (status !== 401 || isAuthPath(path))) {
      return new ApiException(typeof json.code === "number" ? json.code : status, message, json.data);
    }
    return status === 401
      ? new UnauthorizedException(message || texts.expired)
      : new ApiException(status, status === 429 ? texts.tooMany : texts.status(status));
  }

  // Each of the next methods sends a request through the one below it, and retries for a reason of its own.

  /** Retries once after refreshing an expired login. */
  private async sendWithLogin(request: ServerRequest): Promise<ReadResponse> {
    if (isAuthPath(request.path) || !this.isOwn(request.path))
      return this.sendWithBackoff(request, this.accessToken);
    await this.tokensLoaded;
    // Read before the refresh, during which another account may sign in. It must not send this request.
    const { login } = this;
    if (accessTokenExpiresSoon(login.access, this.serverNow())) {
      // If this fails, the request itself shows whether the old token is still valid.
      await this.refreshTokens(login).catch(() => {});
    }
    const token = login.access;
    const result = await this.sendWithBackoff(request, token);
    const expiryMessage = expiryOf(result);
    if (!expiryMessage) return result;
    // No login page opens for guests, nor for learners who have signed out meanwhile.
    const isSignedIn = () => token !== undefined && login === this.login;
    // A parallel request may have refreshed the login meanwhile.
    const isRefreshed = isSignedIn() && (token !== login.access || (await this.refreshTokens(login)));
    if (isSignedIn()) {
      if (isRefreshed) return this.sendWithBackoff(request, login.access);
      this.onSessionExpired?.(request);
    }
    throw new UnauthorizedException(expiryMessage);
  }

  /** Retries while the server is overloaded. */
  private async sendWithBackoff(request: ServerRequest, token?: string): Promise<ReadResponse> {
    const { timeouts = defaultTimeouts, signal } = request;
    let remainingMs = Math.min(timeouts.response, maxRetryMs);
    for (let attempt = 1; ; attempt += 1) {
      const result = await this.sendWithRetry(request, token);
      // Backoff with jitter, so that clients do not retry in step.
      const pauseMs = (result.response.retryAfter ?? 0) * attempt * (0.5 + Math.random());
      remainingMs -= pauseMs;
      if (pauseMs === 0 || remainingMs < 0) return result;
      await new Promise<unknown>((resolve) => {
        setTimeout(resolve, pauseMs);
        signal?.addEventListener("abort", resolve, { once: true });
      });
    }
  }

  /** Retries a GET if the server cannot be reached: it may be restarting. A POST could take effect twice. */
  private async sendWithRetry(request: ServerRequest, token?: string): Promise<ReadResponse> {
    const canRetry = request.method === "GET" && globalThis.navigator?.onLine !== false;
    try {
      const result = await this.sendWithClockSync(request, token);
      if (!canRetry || result.response.status !== 502) return result;
    } catch (error) {
      if (!canRetry || (error as ApiException).code !== networkErrorCodes.noConnection) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, restartMs));
    return this.sendWithClockSync(request, token);
  }

  /**
   * Retries with the server's time if the signature was refused because the phone's clock is wrong. Other
   * errors about the signature are thrown here, since they do not mean that the login has expired.
   */
  private async sendWithClockSync(request: ServerRequest, token?: string): Promise<ReadResponse> {
    const aheadBefore = this.serverAhead;
    const result = await this.send(request, token);
    const message = messageOf(result.json);
    if (!isAboutSignature(message)) return result;
    if (Math.abs(this.serverAhead - aheadBefore) > hour) return this.sendWithClockSync(request, token);
    const { code, data } = result.json as JsonMap;
    throw new ApiException(typeof code === "number" ? code : result.response.status, message, data);
  }

  private async send(request: ServerRequest, token?: string): Promise<ReadResponse> {
    const { method, body, signal, timeouts, onUploadProgress, isRaw } = request;
    const url = this.addressOf(request);
    const isOwn = url.origin === this.options.origin;
    const isForm = body instanceof FormData;
    // Serialized once, so that exactly the signed text is sent.
    const payload = body === undefined || isForm ? body : JSON.stringify(body);
    const headers = new Headers(request.headers);
    if (typeof payload === "string") headers.set("Content-Type", "application/json");
    if (isOwn) {
      if (!isRaw) headers.set("Accept", "application/json");
      headers.set("Accept-Language", acceptedLanguages(this.locale()));
      if (token) headers.set("Authorization", `Bearer ${token}`);
      // Arrays and forms are not signed.
      if (payload === undefined || (typeof payload === "string" && isJsonMap(body))) {
        this.sign(headers, method, url, payload ?? "");
      }
    }
    const exchange = { method, url: url.href, startedAt: Date.now(), requestHeaders: headers };
    try {
      const response = await ServerResponse.fetch({
        url: url.href,
        method,
        headers,
        body: payload,
        signal,
        timeouts,
        credentials: "omit",
        fetch: onUploadProgress
          ? fetchWithProgress(onUploadProgress)
          : (this.options.fetch ?? globalThis.fetch.bind(globalThis)),
      });
      // Even if a file was requested, JSON from our server may say that the login has expired.
      const hasText = !isRaw || !response.isSuccess || (isOwn && response.type === "application/json");
      const text = hasText ? await response.text() : undefined;
      logResponse(exchange, { status: response.status, headers: response.headers, text });
      const json = parseJson(text);
      // Files may come from a cache, with a date of long ago.
      if (isOwn && isJsonMap(json)) this.learnServerTime(response);
      return { response, json };
    } catch (error) {
      logNoResponse(exchange, error);
      throw error;
    }
  }

  private serverNow(): number {
    return this.options.now() + this.serverAhead;
  }

  private learnServerTime({ headers }: ServerResponse) {
    const date = Date.parse(headers.get("date") ?? "");
    if (!Number.isNaN(date)) this.serverAhead = date - this.options.now();
  }

  private addressOf({ path, query = {} }: ServerRequest): URL {
    const url = new URL(
      /^https?:\/\//.test(path) || path.startsWith("/markdown/") || path.startsWith("/uploads/")
        ? resolveServerUrl(path, this.options.origin)
        : this.options.origin + apiBase + normalizeApiPath(path),
    );
    for (const [name, value] of Object.entries(query)) {
      if (value !== undefined && value !== null) url.searchParams.append(name, String(value));
    }
    return url;
  }

  private isOwn(path: string): boolean {
    return this.addressOf({ method: "GET", path }).origin === this.options.origin;
  }

  private sign(headers: Headers, method: string, { pathname, search }: URL, body: string) {
    const signed = this.options.signer.buildHeaders(
      { method, path: pathname, query: search.slice(1), body: new TextEncoder().encode(body) },
      Math.floor(this.serverNow() / 1000),
    );
    for (const [name, value] of Object.entries(signed)) headers.set(name, value);
  }
}

function acceptedLanguages({ language, region }: Intl.Locale): string {
  return `${region ? `${language}-${region}` : language},${language};q=0.9`;
}

function parseJson(text: string | undefined): unknown {
  if (text === undefined) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
