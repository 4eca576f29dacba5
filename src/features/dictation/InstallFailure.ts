/** The package could not be downloaded, differs from the catalogue's digest, or does not fit on the disk. */
export type InstallErrorKind = "download" | "corrupted" | "full";

export class InstallFailure extends Error {
  constructor(
    readonly kind: InstallErrorKind,
    message: string,
  ) {
    super(message);
  }
}
