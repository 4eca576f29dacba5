import { AppLogger } from "../../../core/AppLogger";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { fitPicture } from "../../../platform/fitPicture";
import { pickFile } from "../../../platform/pickFile";
import { texts } from "./texts";

interface PictureLimit {
  count: number;
  most: number;
  tooMany: Text;
}

/** One more picture from the phone, small, upright and without its place; nothing where there are enough already. */
export async function pickPicture({ count, most, tooMany }: PictureLimit): Promise<File | undefined> {
  if (count >= most) {
    AppToast.info(tooMany);
    return undefined;
  }
  const file = await pickFile({ accept: "image/*" });
  if (!file) return undefined;
  try {
    return await fitPicture(file);
  } catch (error) {
    AppLogger.warning("[Feedback] A picture cannot be used", error);
    AppToast.error(texts.imageNotUsable);
    return undefined;
  }
}
