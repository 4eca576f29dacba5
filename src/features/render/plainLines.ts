import { decodeEntities, replaceTags } from "../../core/text/html";

/** The class of code blocks with line numbers. */
export const numberedCode = "line-numbers";

/** Converts code or a formula to plain text. Editors save its line breaks as tags, and "<" as an entity. */
export function plainLines(html: string): string {
  const lines = html.replace(/<br\s*\/?>|<\/(?:div|p)>/gi, "\n");
  return decodeEntities(replaceTags(lines, "")).replaceAll("\u00a0", " ");
}
