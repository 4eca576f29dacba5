import { useState } from "react";
import BrokenImageIcon from "~icons/material-symbols/broken-image-outline-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import { ImageZoom } from "./ImageZoom";
import { useMediaUrl } from "./mediaUrls";
import { texts } from "./texts";

interface InlineImagePreviewProps {
  /** As the field names it. */
  src: string;
  onRemove?: () => void;
  /** Whether the picture fills the frame, or is seen whole. */
  fit?: "cover" | "contain";
  /** The size of the frame. */
  className?: string;
}

/** The picture of a field in a frame; a tap shows the whole of it. */
export function InlineImagePreview({ src, onRemove, fit = "cover", className }: InlineImagePreviewProps) {
  const say = useText();
  const url = useMediaUrl(src);
  const [isBroken, setBroken] = useState(false);
  const [isZoomed, setZoomed] = useState(false);
  const frame = classes(
    "relative flex items-center justify-center overflow-hidden rounded-xl border border-line bg-raised",
    className,
  );
  return (
    <div className={frame}>
      {url && !isBroken && (
        <button
          type="button"
          aria-label={say(texts.enlargePicture)}
          onClick={() => setZoomed(true)}
          className="size-full"
        >
          <img
            src={url}
            alt=""
            onError={() => setBroken(true)}
            className="size-full bg-white"
            style={{ objectFit: fit }}
          />
        </button>
      )}
      {(url === null || isBroken) && (
        <span className="flex flex-col items-center gap-1 p-2 text-center text-muted text-xs">
          <BrokenImageIcon className="text-2xl" />
          {say(texts.pictureFailed)}
        </span>
      )}
      {onRemove && (
        <button
          type="button"
          aria-label={say(texts.removePicture)}
          onClick={onRemove}
          className="absolute top-0 right-0 flex size-11 items-start justify-end p-1.5"
        >
          <CloseIcon className="size-6 rounded-full bg-black/55 p-1 text-white" />
        </button>
      )}
      {url && isZoomed && <ImageZoom url={url} onClose={() => setZoomed(false)} />}
    </div>
  );
}
