import type { TtsSpec } from "../../core/text/fieldMarkup";
import { findTokens } from "./AnkiTokenStreamParser";
import type { FlowToken } from "./contentTokens";

/** A part of a field's text. The sources of all parts, joined, are the text again, byte for byte. */
export type FieldPiece = { readonly source: string } & FieldPart;

type FieldPart =
  | { readonly kind: "text" }
  | { readonly kind: "picture"; readonly src: string }
  | { readonly kind: "sound"; readonly fileName: string }
  | { readonly kind: "speech"; readonly speech: TtsSpec }
  /** Without LaTeX if the formula is a picture. */
  | { readonly kind: "formula"; readonly latex?: string; readonly isInline: boolean };

/**
 * Splits a field into the parts that editors handle separately, by the same rules as cards. An editor can
 * change one part and leave the sources of the others untouched.
 */
export function splitFieldText(text: string): FieldPiece[] {
  const pieces: FieldPiece[] = [];
  let textStart = 0;
  const addText = (end: number) => {
    if (end > textStart) pieces.push({ kind: "text", source: text.slice(textStart, end) });
  };
  for (const { start, end, token } of findTokens(text)) {
    const part = partOf(token);
    if (!part) continue;
    addText(start);
    pieces.push({ source: text.slice(start, end), ...part });
    textStart = end;
  }
  addText(text.length);
  return pieces;
}

/** `undefined` for tokens that stay in the text, such as code. */
function partOf(token: FlowToken): FieldPart | undefined {
  switch (token.kind) {
    case "image":
      return { kind: "picture", src: token.src };
    case "audio":
      return { kind: "sound", fileName: token.fileName };
    case "tts": {
      const { text, lang: language, speed, voices } = token;
      return { kind: "speech", speech: { text, language, speed, voices: voices.join() || undefined } };
    }
    case "math":
      return { kind: "formula", latex: token.latex, isInline: token.isInline };
  }
}
