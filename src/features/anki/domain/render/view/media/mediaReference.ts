import { isPlainFileName } from "../../../../../../core/text/mediaNames";

/** Where a picture comes from. */
export type InlineImageSourceKind = "remote" | "dataUri" | "localFile" | "notFound";

export function classifyInlineImage(reference: string): InlineImageSourceKind {
  const text = reference.trim();
  if (/^(https?:)?\/\//i.test(text)) return "remote";
  if (/^data:image\//i.test(text)) return "dataUri";
  return mediaNamesOf(text).length ? "localFile" : "notFound";
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/**
 * The names that a reference in a card may mean, likeliest first: as written, decoded, and its last path part. Card
 * content never chooses a file by its path, so nothing outside the media store can be shown.
 */
export function mediaNamesOf(reference: string): string[] {
  const text = reference.trim();
  const lastPart = decoded(text.replace(/[?#].*$/s, ""))
    .split(/[/\\]/)
    .at(-1);
  const names = [text, decoded(text), lastPart ?? ""];
  // An accent may be written as one sign with its letter or as a sign of its own, in the card or in the file's name.
  const spellings = [...names, ...names.flatMap((name) => [name.normalize("NFC"), name.normalize("NFD")])];
  return [...new Set(spellings)].filter(isPlainFileName);
}
