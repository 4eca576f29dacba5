import type { Text } from "../text/Text";

/** Codes that no server sends: what went wrong on the way to it. */
export const wayCodes = { noData: 0, timeout: -1, noConnection: -2, failed: -3, badAnswer: -4 } as const;

/** Whether a server complains about the signature: the phone's clock is wrong, or the app too old for it. */
export const isAboutSignature = (message: string) => message.includes("签名");

/** The one failure of every call to the server, with a text for the learner. */
export class ApiException extends Error {
  /** Never empty, unlike the message: some servers send none. */
  readonly text: Text;

  constructor(
    readonly code: number,
    text: Text | string,
    /** What the server sent along. */
    readonly data?: unknown,
  ) {
    const said = typeof text === "string" ? { zh: text, en: text } : text;
    super(said.zh);
    this.name = "ApiException";
    this.text = said.zh ? said : { zh: `请求失败(${code})`, en: `The request failed (${code})` };
  }
}

/** The last two are what a proxy says when the server is away, or takes longer than the proxy waits. */
const lostCodes: readonly number[] = [wayCodes.noConnection, wayCodes.timeout, 502, 504];

/** Nobody answered. The server may have done what it was asked for all the same. */
export const isLostConnection = (error: unknown) =>
  error instanceof ApiException && lostCodes.includes(error.code);

/** The login has expired, or there is none. */
export class UnauthorizedException extends ApiException {
  constructor(text: Text | string) {
    super(401, text);
    this.name = "UnauthorizedException";
  }
}
