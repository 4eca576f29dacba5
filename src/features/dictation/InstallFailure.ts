/** No way to the package, not the package that was announced, or no room for it. */
export type InstallTrouble = "download" | "corrupted" | "full";

export class InstallFailure extends Error {
  constructor(
    readonly trouble: InstallTrouble,
    message: string,
  ) {
    super(message);
  }
}
