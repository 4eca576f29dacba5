import { isJsonMap } from "../text/JsonForm";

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

/** Renewed so many seconds before its end. */
const earlier = 300;

export function accessTokenExpiresSoon(token: string | undefined, now: number): boolean {
  const end = payloadOf(token)?.exp;
  return typeof end === "number" && Math.floor(now / 1000) + earlier >= end;
}

/** The number of the account, out of the access token; 0 where there is none. */
export function accessTokenUid(token: string | undefined): number {
  const uid = payloadOf(token)?.uid;
  return typeof uid === "number" ? uid : 0;
}
