import type { Text } from "./Text";

const isText = (value: unknown): value is Text =>
  typeof value === "object" && value !== null && "zh" in value && "en" in value;

/** The text that an error has for the learner, or its message. */
export function errorText(error: unknown): Text {
  if (error instanceof Error && "text" in error && isText(error.text)) return error.text;
  const message = error instanceof Error ? error.message : String(error);
  return { zh: message, en: message };
}
