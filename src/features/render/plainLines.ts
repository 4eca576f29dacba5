import { decodeEntities, replaceTags } from "../../core/text/html";

/** The class of code whose lines are numbered. */
export const numberedCode = "line-numbers";

/** Code or a formula as it was typed: editors write its line ends as tags, and "<" as an entity. */
export function plainLines(html: string): string {
  const lines = html.replace(/<br\s*\/?>|<\/(?:div|p)>/gi, "\n");
  return decodeEntities(replaceTags(lines, "")).replaceAll("\u00a0", " ");
}
