import { escapeHtml } from "./html";

/**
 * Markup for pictures, sounds and so on in fields. Names and texts may come from strangers, and must not be
 * able to end the tag early.
 */

export const pictureMarkup = (src: string): string => `<img src="${escapeHtml(src)}">`;

export const soundMarkup = (fileName: string): string => `[sound:${fileName}]`;

export const formulaMarkup = (latex: string): string => `[inline]${latex.replaceAll("<", "&lt;")}[/inline]`;

/** A passage for speech synthesis. */
export interface TtsSpec {
  readonly text: string;
  /** For example "en_US". */
  readonly language: string;
  /** 1 is the normal speed. */
  readonly speed: number;
  readonly voices?: string;
}

export function speechMarkup({ text, language, speed, voices }: TtsSpec): string {
  const attributes = [
    ["lang", language],
    ["speed", speed === 1 ? "" : speed],
    ["voices", voices],
  ]
    .filter(([, value]) => value)
    .map(([name, value]) => ` ${name}="${String(value).replace(/["\]]/g, "")}"`);
  return `[anki:tts${attributes.join("")}]${text.replaceAll("<", "&lt;")}[/anki:tts]`;
}
