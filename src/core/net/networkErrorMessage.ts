import type { Text } from "../text/Text";
import { ApiException } from "./ApiException";

const prefix = "Exception: ";

/** The text that tells the learner why a request failed. */
export function networkErrorMessage(error: unknown, fallback: Text): Text {
  if (error instanceof ApiException) return error.message ? error.text : fallback;
  const text = String(error instanceof Error ? error.message : (error ?? "")).trim();
  const message = text.startsWith(prefix) ? text.slice(prefix.length).trim() : "";
  return message ? { zh: message, en: message } : fallback;
}
