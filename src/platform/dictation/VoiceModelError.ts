/** A voice model that cannot be used: its files are damaged, or the engine does not take them. */
export class VoiceModelError extends Error {
  constructor(
    message: string,
    readonly isCorrupted: boolean,
  ) {
    super(message);
  }
}
