import { AppLogger } from "../../../core/AppLogger";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { fitPicture } from "../../../platform/fitPicture";
import { pickFile } from "../../../platform/pickFile";
import { texts } from "./texts";

interface PictureLimit {
  count: number;
  max: number;
  tooMany: Text;
}

/**
 * Lets the learner pick a picture, and returns it smaller, upright and without its location. Returns
 * `undefined` if they cancel, if there are enough already, or if the picture cannot be read.
 */
export async function pickPicture({ count, max, tooMany }: PictureLimit): Promise<File | undefined> {
  if (count >= max) {
    AppToast.info(tooMany);
    return undefined;
  }
  const file = await pickFile({ accept: "image/*" });
  if (!file) return undefined;
  try {
    return await fitPicture(file);
  } catch (error) {
    AppLogger.warning("[Feedback] A picture could not be processed", error);
    AppToast.error(texts.imageNotUsable);
    return undefined;
  }
}
