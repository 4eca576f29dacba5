import { escapeHtml } from "./html";

/** How fields hold what is no text. Names and texts come from anywhere, so none may end its tag early. */

export const pictureMarkup = (src: string): string => `<img src="${escapeHtml(src)}">`;

export const soundMarkup = (fileName: string): string => `[sound:${fileName}]`;

export const formulaMarkup = (latex: string): string => `[inline]${latex.replaceAll("<", "&lt;")}[/inline]`;

/** A passage that is read aloud. */
export interface TtsSpec {
  readonly text: string;
  /** "en_US" */
  readonly language: string;
  /** 1 is the usual speed. */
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
