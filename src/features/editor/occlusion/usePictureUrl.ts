import { classifyInlineImage } from "../../render/view/media/mediaReference";
import { useMediaUrl } from "../../render/view/media/mediaUrls";

/** An address for a field's picture: none while it is read, null when there is none. The editor may ask the web. */
export function usePictureUrl(reference: string): string | null | undefined {
  const url = useMediaUrl(reference);
  const kind = classifyInlineImage(reference);
  return kind === "remote" || kind === "dataUri" ? reference : url;
}
