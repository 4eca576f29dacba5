/** Why a picked file cannot be added to a card. */
export class MediaFileError extends Error {
  override name = "MediaFileError";

  constructor(readonly reason: "tooLarge" | "notAPicture" | "notASound") {
    super(reason);
  }
}

/** In bytes. Photos have up to about 40 MB, and picked files are held in memory for a moment. */
export const maxMediaFileSize = 64 * 1024 * 1024;
