import { apiCodes } from "../../src/core/net/contract/endpoint";
import type { Text } from "../../src/core/text/Text";

interface RefusalDetails {
  /** Details that the app acts on. */
  data?: unknown;
  /** For proxies, browsers and monitoring. The app itself goes by `code`. */
  status?: 200 | 400 | 401 | 403 | 404 | 413 | 429 | 500 | 503;
  /** In seconds. The app then retries by itself, so the request must have changed nothing yet. */
  retryAfter?: number;
}

/** An expected failure: throw it to refuse a request. The learner reads `text`. */
export class Refusal extends Error {
  readonly data: unknown;
  readonly status: NonNullable<RefusalDetails["status"]>;
  readonly retryAfter: number | undefined;

  constructor(
    readonly code: number,
    readonly text: Text,
    { data, status = 200, retryAfter }: RefusalDetails = {},
  ) {
    super(text.en);
    this.data = data;
    this.status = status;
    this.retryAfter = retryAfter;
  }
}

export const loginExpired = () =>
  new Refusal(apiCodes.loginExpired, { zh: "请先登录", en: "Please log in first" }, { status: 401 });

export const badRequest = (what: string) =>
  new Refusal(
    apiCodes.badRequest,
    { zh: `提交的内容有误：${what}`, en: `The request cannot be read: ${what}` },
    { status: 400 },
  );

export const notFound = (text: Text) => new Refusal(apiCodes.notFound, text);

/** For the operator's commands, when they name something that does not exist. */
export const missing = (what: string) => notFound({ zh: `没有找到：${what}`, en: `There is no ${what}` });

export const tooManyRequests = (text: Text) => new Refusal(apiCodes.tooMany, text, { status: 429 });

export const tooLarge = () =>
  new Refusal(apiCodes.tooLarge, { zh: "提交的内容过大", en: "This is too large to send" }, { status: 413 });

/** Sheds load: the app retries after a second. */
export const serverBusy = () =>
  new Refusal(
    apiCodes.notReady,
    {
      zh: "现在使用的人较多，请稍等片刻再试",
      en: "The server is busy right now. Please try again in a moment.",
    },
    { status: 503, retryAfter: 1 },
  );
