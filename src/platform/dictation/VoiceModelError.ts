/** A voice model cannot be used: its files are damaged, or the engine rejects them. */
export class VoiceModelError extends Error {
  constructor(
    message: string,
    readonly isCorrupted: boolean,
  ) {
    super(message);
  }
}
