import { hkdf } from "@noble/hashes/hkdf.js";
import { hmac } from "@noble/hashes/hmac.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

/** Shared by app and server. Anybody can read it in the app's code, so a signature authenticates nobody. */
export interface SigningSettings {
  readonly appKey: string;
  readonly secret: string;
  readonly scheme: string;
  readonly timeMaskLabel: string;
  readonly signatureLabel: string;
}

export interface SignedRequest {
  readonly method: string;
  /** The path of the full URL, which begins with `apiBase`. */
  readonly path: string;
  /** As it is sent, without the question mark. */
  readonly query: string;
  readonly body: Uint8Array;
}

export const signatureHeaders = [
  "X-App-Key",
  "X-Time-Token",
  "X-Nonce",
  "X-Signature",
  "X-Sign-Version",
] as const;

export type SignatureHeader = (typeof signatureHeaders)[number];

const signVersion = "1";

function randomNonce(): string {
  return bytesToHex(crypto.getRandomValues(new Uint8Array(16)));
}

/** Signs requests in the app, and verifies them on the server. */
export class RequestSigner {
  private keys: { secret: string; timeMask: Uint8Array; signature: Uint8Array } | undefined;

  constructor(readonly settings: SigningSettings) {}

  buildHeaders(
    request: SignedRequest,
    unixSeconds: number,
    nonce = randomNonce(),
  ): Record<SignatureHeader, string> {
    const parts = this.partsOf(request, nonce);
    const timeToken = String((unixSeconds ^ this.timeMask(parts)) >>> 0);
    return {
      "X-App-Key": this.settings.appKey,
      "X-Time-Token": timeToken,
      "X-Nonce": nonce,
      "X-Signature": this.signature(parts, timeToken),
      "X-Sign-Version": signVersion,
    };
  }

  /** Returns when the request was signed, in Unix seconds, or `undefined` if the signature is invalid. */
  signedAt(
    request: SignedRequest,
    header: (name: SignatureHeader) => string | undefined,
  ): number | undefined {
    const timeToken = header("X-Time-Token") ?? "";
    const parts = this.partsOf(request, header("X-Nonce") ?? "");
    const isOurs =
      header("X-Sign-Version") === signVersion &&
      header("X-App-Key") === this.settings.appKey &&
      /^\d{1,10}$/.test(timeToken) &&
      isSameText(header("X-Signature") ?? "", this.signature(parts, timeToken));
    return isOurs ? (Number(timeToken) ^ this.timeMask(parts)) >>> 0 : undefined;
  }

  private partsOf({ method, path, query, body }: SignedRequest, nonce: string) {
    return {
      method: method.toUpperCase(),
      path: path.replace(/\/+$/, "") || "/",
      query,
      nonce,
      bodyHash: bytesToHex(sha256(body)),
    };
  }

  /** Obscures the time. Only 16 bits wide. */
  private timeMask({ method, path, query, nonce, bodyHash }: ReturnType<RequestSigner["partsOf"]>): number {
    const text = [this.settings.scheme, method, path, query, nonce, bodyHash].join("\n");
    const mac = hmac(sha256, this.derivedKeys().timeMask, utf8ToBytes(text));
    return (mac[2]! << 8) | mac[3]!;
  }

  private signature(
    { method, path, query, nonce, bodyHash }: ReturnType<RequestSigner["partsOf"]>,
    timeToken: string,
  ): string {
    const text = [method, path, query, timeToken, nonce, bodyHash].join("\n");
    return bytesToHex(hmac(sha256, this.derivedKeys().signature, utf8ToBytes(text)));
  }

  private derivedKeys() {
    const { secret, scheme, timeMaskLabel, signatureLabel } = this.settings;
    if (this.keys?.secret !== secret) {
      const derive = (label: string) =>
        hkdf(sha256, utf8ToBytes(secret), utf8ToBytes(scheme), utf8ToBytes(label), 32);
      this.keys = { secret, timeMask: derive(timeMaskLabel), signature: derive(signatureLabel) };
    }
    return this.keys;
  }
}

/** Compares in constant time, against timing attacks. */
function isSameText(one: string, other: string): boolean {
  let difference = one.length ^ other.length;
  for (let at = 0; at < other.length; at++) difference |= one.charCodeAt(at) ^ other.charCodeAt(at);
  return difference === 0;
}
