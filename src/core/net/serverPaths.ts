import { apiBase } from "./contract/endpoint";

declare const __SERVER_ADDRESS__: string;

/** Scheme, host and port of the server: the one that the app came from, unless it was built for another. */
export const serverOrigin = __SERVER_ADDRESS__ || globalThis.location?.origin || "http://localhost";

/** Callers may write the API's base or leave it out. */
export function normalizeApiPath(path: string): string {
  const trimmed = path.trim();
  const below = trimmed.startsWith(`${apiBase}/`) ? trimmed.slice(apiBase.length) : trimmed;
  return below.startsWith("/") ? below : `/${below}`;
}

const filePaths = ["/uploads/", "/static/", "/markdown/", "/backgrounds/", "/mascot/"];

/** The full address of what the server names by a path of its own. */
export function resolveServerUrl(path: string | undefined, origin = serverOrigin): string {
  const trimmed = path?.trim() ?? "";
  if (!trimmed || /^https?:\/\//.test(trimmed)) return trimmed;
  if (filePaths.some((start) => trimmed.startsWith(start))) return origin + trimmed;
  return `${origin}${apiBase}${trimmed.startsWith("/") ? "" : "/"}${trimmed}`;
}
