/** Why a file cannot be read, where more is known than that it cannot. */
export class Fault extends Error {
  /** @param {"locked" | "tooLarge"} kind */
  constructor(kind) {
    super(kind);
    this.kind = kind;
  }
}
