import { serverOrigin } from "../../../../core/net/serverPaths";
import { decodePercent } from "../../../../core/text/decodePercent";
import { isPlainFileName } from "../../../../core/text/mediaNames";
import { webLink } from "../../../../core/text/webLink";

/** Where a picture comes from. */
export type InlineImageSourceKind = "remote" | "dataUri" | "localFile" | "notFound";

/**
 * The address of a file that lies on the app's own server: cards that are tried before they are installed name theirs so.
 * No stranger hears of it when they are fetched.
 */
export function ownServerFile(reference: string): string | undefined {
  const address = webLink(reference);
  return address?.startsWith(`${serverOrigin}/uploads/`) ? address : undefined;
}

/** Whoever made the card would learn who studies it, and when. */
export const isFromWeb = (reference: string): boolean =>
  /^\s*(https?:)?\/\//i.test(reference) && !ownServerFile(reference);

export function classifyInlineImage(reference: string): InlineImageSourceKind {
  if (isFromWeb(reference)) return "remote";
  if (/^\s*data:image\//i.test(reference)) return "dataUri";
  return ownServerFile(reference) || mediaNamesOf(reference).length ? "localFile" : "notFound";
}

/**
 * The names that a reference in a card may mean, likeliest first: as written, decoded, and its last path part. Card
 * content never chooses a file by its path, so nothing outside the media store can be shown.
 */
export function mediaNamesOf(reference: string): string[] {
  const text = reference.trim();
  const lastPart = decodePercent(text.replace(/[?#].*$/s, ""))
    .split(/[/\\]/)
    .at(-1);
  const names = [text, decodePercent(text), lastPart ?? ""];
  // An accent may be written as one sign with its letter or as a sign of its own, in the card or in the file's name.
  const spellings = [...names, ...names.flatMap((name) => [name.normalize("NFC"), name.normalize("NFD")])];
  return [...new Set(spellings)].filter(isPlainFileName);
}
