/** Thrown if it is known why a file cannot be read. Other errors mean that it is damaged. */
export class DocumentError extends Error {
  /** @param {"locked" | "tooLarge"} kind */
  constructor(kind) {
    super(kind);
    this.kind = kind;
  }
}
