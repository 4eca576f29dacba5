import { decodeEntities, replaceTags, withoutScripts } from "./html";

/** HTML as one line of plain text. What stands on lines of its own keeps a blank between. */
export function stripHtmlToSummary(html: string): string {
  const spaced = withoutScripts(html).replace(/<(?:br|\/?(?:div|p|pre|li|tr|td|th|h\d|hr))\b/gi, " $&");
  return decodeEntities(replaceTags(spaced, "")).replace(/\s+/g, " ").trim();
}
