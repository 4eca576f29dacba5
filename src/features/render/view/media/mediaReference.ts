import { serverOrigin } from "../../../../core/net/serverPaths";
import { decodePercent } from "../../../../core/text/decodePercent";
import { isPlainFileName } from "../../../../core/text/mediaNames";
import { webLink } from "../../../../core/text/webLink";

export type InlineImageSourceKind = "remote" | "dataUri" | "localFile" | "notFound";

/**
 * Returns the URL of a file on the app's own server, and `undefined` for all other references. Cards that are
 * previewed before they are installed have such URLs. Fetching them tells no stranger about the learner.
 */
export function ownServerFile(reference: string): string | undefined {
  const address = webLink(reference);
  return address?.startsWith(`${serverOrigin}/uploads/`) ? address : undefined;
}

/** Whether loading a file would tell a stranger's server who studies the card, and when. */
export const isFromWeb = (reference: string): boolean =>
  /^\s*(https?:)?\/\//i.test(reference) && !ownServerFile(reference);

export function classifyInlineImage(reference: string): InlineImageSourceKind {
  if (isFromWeb(reference)) return "remote";
  if (/^\s*data:image\//i.test(reference)) return "dataUri";
  return ownServerFile(reference) || mediaNamesOf(reference).length ? "localFile" : "notFound";
}

/**
 * The file names that a reference in a card may mean, the likeliest first: as written, decoded, and its last
 * path segment. All of them are plain names, so card content cannot read files outside the media store.
 */
export function mediaNamesOf(reference: string): string[] {
  const text = reference.trim();
  const lastPart = decodePercent(text.replace(/[?#].*$/s, ""))
    .split(/[/\\]/)
    .at(-1);
  const names = [text, decodePercent(text), lastPart ?? ""];
  // Card and file name may differ in their Unicode normalization of accented letters.
  const spellings = [...names, ...names.flatMap((name) => [name.normalize("NFC"), name.normalize("NFD")])];
  return [...new Set(spellings)].filter(isPlainFileName);
}
