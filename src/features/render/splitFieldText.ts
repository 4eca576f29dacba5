import type { TtsSpec } from "../../core/text/fieldMarkup";
import { findTokens } from "./AnkiTokenStreamParser";
import type { FlowToken } from "./contentTokens";

/** A stretch of a field's text. The sources of all of them, joined, are the text again, byte for byte. */
export type FieldPiece = { readonly source: string } & FieldPart;

type FieldPart =
  | { readonly kind: "text" }
  | { readonly kind: "picture"; readonly src: string }
  | { readonly kind: "sound"; readonly fileName: string }
  | { readonly kind: "speech"; readonly speech: TtsSpec }
  /** Some formulas come as a picture, and without their LaTeX. */
  | { readonly kind: "formula"; readonly latex?: string; readonly isInline: boolean };

/**
 * Cuts out what editors handle by itself, by the rules that the cards go by. Whoever changes one piece leaves the
 * sources of the others as they are.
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

/** None for what stays in the text: code, for example. */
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
