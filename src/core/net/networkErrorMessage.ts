import type { Text } from "../text/Text";
import { ApiException } from "./ApiException";

const prefix = "Exception: ";

/** The text that tells the learner why a request failed. */
export function networkErrorMessage(error: unknown, fallback: Text): Text {
  if (error instanceof ApiException) return error.message ? error.text : fallback;
  const text = String(error instanceof Error ? error.message : (error ?? "")).trim();
  const own = text.startsWith(prefix) ? text.slice(prefix.length).trim() : "";
  return own ? { zh: own, en: own } : fallback;
}
