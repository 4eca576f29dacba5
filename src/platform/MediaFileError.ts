/** Why a file that the learner picked cannot go into a card. */
export class MediaFileError extends Error {
  override name = "MediaFileError";

  constructor(readonly reason: "tooLarge" | "notAPicture" | "notASound") {
    super(reason);
  }
}

/** The largest photos of phones have some 40 MB; and what is picked is held in memory for a moment. */
export const largestMediaFile = 64 * 1024 * 1024;
