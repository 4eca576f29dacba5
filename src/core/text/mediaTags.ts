import { attributeOf, escapeHtml, isElement, parseHtml } from "./html";
import { soundName } from "./soundName";

/**
 * The pictures, sounds and speech passages in a field's text. What is not touched stays as it was, byte for byte: a
 * field may hold anything, and was perhaps written by another app.
 */

export type MediaKind = "picture" | "sound" | "speech";

export interface MediaTag {
  readonly kind: MediaKind;
  /** The file's name, or the passage with its tag. */
  readonly content: string;
  readonly start: number;
  readonly end: number;
}

const tags = new RegExp(
  [
    /(?<picture><img\b(?:"[^"]*"|'[^']*'|[^"'>])*>)/,
    { source: String.raw`\[sound:(?<sound>${soundName})\]` },
    /(?<speech>\[anki:tts\b[^\]]*\].*?\[\/anki:tts\])/,
  ]
    .map(({ source }) => source)
    .join("|"),
  "gis",
);

export function findMediaTags(field: string): MediaTag[] {
  return Array.from(field.matchAll(tags), (match) => {
    const { picture, sound, speech } = match.groups!;
    const place = { start: match.index, end: match.index + match[0].length };
    if (picture) return { kind: "picture", content: sourceOf(picture), ...place };
    return sound === undefined
      ? { kind: "speech", content: speech!, ...place }
      : { kind: "sound", content: sound, ...place };
  });
}

function sourceOf(tag: string): string {
  const image = parseHtml(tag).find(isElement);
  return (image && attributeOf(image, "src")) ?? "";
}

/** The one place that writes these two: a name may hold signs that would end the attribute. */
export const imageTag = (name: string) => `<img src="${escapeHtml(name)}" />`;
export const soundTag = (name: string) => `[sound:${name}]`;

/** The field with another text in the place of one of its media; nothing takes it out. */
export function withMediaTag(field: string, { start, end }: MediaTag, replacement = ""): string {
  return field.slice(0, start) + replacement + field.slice(end);
}
