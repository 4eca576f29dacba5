import { isJsonMap } from "../text/JsonCodec";

function payloadOf(token: string | undefined) {
  const parts = token?.split(".") ?? [];
  if (parts.length !== 3) return undefined;
  try {
    const bytes = Uint8Array.from(atob(parts[1]!.replaceAll("-", "+").replaceAll("_", "/")), (letter) =>
      letter.charCodeAt(0),
    );
    const payload: unknown = JSON.parse(new TextDecoder().decode(bytes));
    return isJsonMap(payload) ? payload : undefined;
  } catch {
    return undefined;
  }
}

/** Tokens are refreshed this long before they expire. */
const marginSeconds = 300;

export function accessTokenExpiresSoon(token: string | undefined, now: number): boolean {
  const end = payloadOf(token)?.exp;
  return typeof end === "number" && Math.floor(now / 1000) + marginSeconds >= end;
}

/** The account's id from an access token, or 0 without one. */
export function accessTokenUid(token: string | undefined): number {
  const uid = payloadOf(token)?.uid;
  return typeof uid === "number" ? uid : 0;
}
