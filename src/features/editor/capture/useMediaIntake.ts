/*
 * Checks a chosen file, then hands it to the store of unsaved media, whose promise yields the
 * string for the card. A picture is stored as `fitPicture` returns it, under that result's name,
 * while a sound keeps its own file and name. A rejection in either step ends in `reportError`, so
 * callers get `undefined` instead of a rejected promise.
 */
import { AppLogger } from "../../../core/AppLogger";
import { databaseErrorKind } from "../../../core/db/engine/DatabaseError";
import { unsavedMediaProvider } from "../../../core/db/UnsavedMedia";
import { useAtomValue } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { fitPicture } from "../../../platform/fitPicture";
import { MediaFileError } from "../../../platform/MediaFileError";
import { checkSound } from "../../../platform/soundFiles";
import { texts } from "./texts";

/** Adds pictures and sounds to a card. If that fails, shows an error and returns `undefined`. */
export function useMediaIntake() {
  const unsaved = useAtomValue(unsavedMediaProvider);
  const reportError = (error: unknown) => {
    AppLogger.warning("[Media] Could not add a file", error);
    AppToast.error(intakeErrorText(error));
    return undefined;
  };
  return {
    addPicture: (file: File): Promise<string | undefined> =>
      fitPicture(file)
        .then((picture) => unsaved.add(picture.name, picture))
        .catch(reportError),
    addSound: (file: File): Promise<string | undefined> =>
      checkSound(file)
        .then(() => unsaved.add(file.name, file))
        .catch(reportError),
  };
}

function intakeErrorText(error: unknown): Text {
  if (error instanceof MediaFileError) return texts[error.reason];
  // Comes before the storage check, so a browser without `createWritable` is reported as too old
  // whatever the database error was.
  if (!("createWritable" in FileSystemFileHandle.prototype)) return texts.browserTooOld;
  return databaseErrorKind(error) === "full" ? texts.storageFull : texts.notTaken;
}
