import { classifyInlineImage } from "../../render/view/media/mediaReference";
import { useMediaUrl } from "../../render/view/media/mediaUrls";

/**
 * Returns the URL of a picture in a field: `undefined` while it loads, `null` if it is missing. The editor
 * may load pictures from the web.
 */
export function usePictureUrl(reference: string): string | null | undefined {
  const url = useMediaUrl(reference);
  const kind = classifyInlineImage(reference);
  return kind === "remote" || kind === "dataUri" ? reference : url;
}
