import type { FieldPiece } from "../../render/splitFieldText";

/** These functions change the media of a field, and keep everything else as it is. */

const join = (pieces: readonly FieldPiece[]) => pieces.map(({ source }) => source).join("");

export const withoutPieces = (pieces: readonly FieldPiece[], isDropped: (piece: FieldPiece) => boolean) =>
  join(pieces.filter((piece) => !isDropped(piece)));

export const withReplaced = (pieces: readonly FieldPiece[], old: FieldPiece, markup: string) =>
  pieces.map((piece) => (piece === old ? markup : piece.source)).join("");

export function withSpeech(pieces: readonly FieldPiece[], markup: string): string {
  const last = pieces.findLastIndex(({ kind }) => kind === "sound" || kind === "speech");
  const at = last >= 0 ? last + 1 : pieces.length;
  return join(pieces.slice(0, at)) + markup + join(pieces.slice(at));
}

/** Adds a sound after the others, and before any text to speech. */
export function withSound(pieces: readonly FieldPiece[], markup: string): string {
  const lastSound = pieces.findLastIndex(({ kind }) => kind === "sound");
  const firstSpeech = pieces.findIndex(({ kind }) => kind === "speech");
  const at = lastSound >= 0 ? lastSound + 1 : firstSpeech >= 0 ? firstSpeech : pieces.length;
  return join(pieces.slice(0, at)) + markup + join(pieces.slice(at));
}
