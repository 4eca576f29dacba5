import { decodeEntities, replaceTags, withoutScripts } from "./html";

/** Converts HTML to one line of plain text, with spaces between its lines. */
export function stripHtmlToSummary(html: string): string {
  const spaced = withoutScripts(html).replace(/<(?:br|\/?(?:div|p|pre|li|tr|td|th|h\d|hr))\b/gi, " $&");
  return decodeEntities(replaceTags(spaced, "")).replace(/\s+/g, " ").trim();
}
