import { apiBase } from "./contract/endpoint";

declare const __SERVER_ADDRESS__: string;

/** Scheme, host and port of the server: the app's own origin, unless the build sets another one. */
export const serverOrigin = __SERVER_ADDRESS__ || globalThis.location?.origin || "http://localhost";

/** Removes `apiBase`, which callers may write or leave out. */
export function normalizeApiPath(path: string): string {
  const trimmed = path.trim();
  const below = trimmed.startsWith(`${apiBase}/`) ? trimmed.slice(apiBase.length) : trimmed;
  return below.startsWith("/") ? below : `/${below}`;
}

const filePaths = ["/uploads/", "/static/", "/markdown/", "/backgrounds/", "/mascot/"];

/** The full URL of a path that the server has sent. */
export function resolveServerUrl(path: string | undefined, origin = serverOrigin): string {
  const trimmed = path?.trim() ?? "";
  if (!trimmed || /^https?:\/\//.test(trimmed)) return trimmed;
  if (filePaths.some((start) => trimmed.startsWith(start))) return origin + trimmed;
  return `${origin}${apiBase}${trimmed.startsWith("/") ? "" : "/"}${trimmed}`;
}
