import type { Text } from "../text/Text";

/** Codes for requests without a valid response. No server sends them. */
export const networkErrorCodes = {
  noData: 0,
  timeout: -1,
  noConnection: -2,
  failed: -3,
  invalidResponse: -4,
} as const;

/** Whether an error is about the signature: the phone's clock is wrong, or the app is too old. */
export const isAboutSignature = (message: string) => message.includes("签名");

/** Thrown by every request that fails. The learner reads `text`. */
export class ApiException extends Error {
  /** Never empty. `message` may be, since some servers send none. */
  readonly text: Text;

  constructor(
    readonly code: number,
    text: Text | string,
    /** Details from the server. */
    readonly data?: unknown,
  ) {
    const texts = typeof text === "string" ? { zh: text, en: text } : text;
    super(texts.zh);
    this.name = "ApiException";
    this.text = texts.zh ? texts : { zh: `请求失败(${code})`, en: `The request failed (${code})` };
  }
}

/**
 * An invalid response is the login page of a hotel's Wi-Fi. The last two come from a proxy that cannot reach
 * the server, or has waited too long for it.
 */
const lostCodes: readonly number[] = [
  networkErrorCodes.noConnection,
  networkErrorCodes.timeout,
  networkErrorCodes.invalidResponse,
  502,
  504,
];

/** Whether no response of the server arrived. The server may have processed the request nevertheless. */
export const isLostConnection = (error: unknown) =>
  error instanceof ApiException && lostCodes.includes(error.code);

/** The login has expired, or there is none. */
export class UnauthorizedException extends ApiException {
  constructor(text: Text | string) {
    super(401, text);
    this.name = "UnauthorizedException";
  }
}
