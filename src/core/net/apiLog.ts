import { AppLogger } from "../AppLogger";

/** Never logged: the values of these headers, and the bodies of the paths below. */
const secretHeaders = ["authorization", "x-captcha-ticket", "x-signature"];
const pathsWithSecrets = [
  "/auth/",
  "/common/captcha/",
  "/app/user/",
  "/app/game/ws-ticket",
  "/app/game/pve/start",
  // The learners' own texts are private.
  "/app/ai/",
  "/app/document/",
];

const maxTextLength = 2000;

interface Exchange {
  method: string;
  url: string;
  startedAt: number;
  requestHeaders: Headers;
}

interface LoggedResponse {
  status: number;
  headers: Headers;
  /** Missing if the body is binary, or was not read. */
  text: string | undefined;
}

function headerLines(headers: Headers): string[] {
  return [...headers].map(
    ([name, value]) => `|   ${name}: ${secretHeaders.includes(name.toLowerCase()) ? "***" : value}`,
  );
}

function bodyOf({ url }: Exchange, { headers, text }: LoggedResponse): string {
  if (pathsWithSecrets.some((path) => url.includes(path))) return "(not written)";
  if (text === undefined) {
    return `${headers.get("content-type") ?? "?"}, ${headers.get("content-length") ?? "?"} bytes`;
  }
  return text.length > maxTextLength ? `${text.slice(0, maxTextLength)}… (${text.length})` : text;
}

const frame = (lines: string[]) => ["", `┌${"-".repeat(78)}`, ...lines, `└${"-".repeat(78)}`].join("\n");

export function logResponse(exchange: Exchange, response: LoggedResponse) {
  const isGood = response.status < 400;
  AppLogger.debug(
    frame([
      `| ${isGood ? "✅ [HTTP Response]" : "❌ [HTTP Error]"} [${response.status}] ${exchange.url} (${Date.now() - exchange.startedAt}ms)`,
      ...(isGood ? [] : ["| Request Headers:", ...headerLines(exchange.requestHeaders)]),
      "| Response Headers:",
      ...headerLines(response.headers),
      `| Data: ${bodyOf(exchange, response)}`,
    ]),
  );
}

export function logNoResponse(exchange: Exchange, error: unknown) {
  AppLogger.debug(
    frame([
      `| ❌ [HTTP Error] [NO_CODE] ${exchange.url} (${Date.now() - exchange.startedAt}ms)`,
      `| Error: ${error}`,
      "| Request Headers:",
      ...headerLines(exchange.requestHeaders),
    ]),
  );
}
