import { useState } from "react";
import BrokenImageIcon from "~icons/material-symbols/broken-image-outline-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { classes } from "../../../../core/ui/classes";
import { removingOne } from "../../../../core/ui/doubleTap";
import { useText } from "../../../../core/ui/useText";
import { ImageZoom } from "./ImageZoom";
import { classifyInlineImage } from "./mediaReference";
import { useMediaUrl } from "./mediaUrls";
import { PictureSource } from "./PictureSource";
import { texts } from "./texts";

interface InlineImagePreviewProps {
  /** As written in the field. */
  src: string;
  onRemove?: () => void;
  /** Whether the picture fills the frame or is shown completely. */
  fit?: "cover" | "contain";
  /** Classes for the size of the frame. */
  className?: string;
}

/** A picture of a field in a frame. A tap enlarges it. */
export function InlineImagePreview({ src, onRemove, fit = "cover", className }: InlineImagePreviewProps) {
  const say = useText();
  const storedUrl = useMediaUrl(src);
  const frame = classes(
    "relative flex items-center justify-center overflow-hidden rounded-xl border border-line bg-raised",
    className,
  );
  const show = (url: string | null | undefined) => <FramedPicture url={url} fit={fit} />;
  return (
    <div className={frame}>
      {["remote", "dataUri"].includes(classifyInlineImage(src)) ? (
        <PictureSource src={src}>{show}</PictureSource>
      ) : (
        show(storedUrl)
      )}
      {onRemove && (
        <button
          type="button"
          aria-label={say(texts.removePicture)}
          onClick={removingOne(onRemove)}
          className="absolute top-0 right-0 flex size-11 items-start justify-end p-1.5"
        >
          <CloseIcon className="size-6 rounded-full bg-black/55 p-1 text-white" />
        </button>
      )}
    </div>
  );
}

interface FramedPictureProps {
  /** See `useMediaUrl`. */
  url: string | null | undefined;
  fit: "cover" | "contain";
}

function FramedPicture({ url, fit }: FramedPictureProps) {
  const say = useText();
  const [isBroken, setBroken] = useState(false);
  const [isZoomed, setZoomed] = useState(false);
  if (url === null || isBroken)
    return (
      <span className="flex flex-col items-center gap-1 p-2 text-center text-muted text-xs">
        <BrokenImageIcon className="text-2xl" />
        {say(texts.pictureFailed)}
      </span>
    );
  if (!url) return null;
  return (
    <>
      <button
        type="button"
        aria-label={say(texts.enlargePicture)}
        onClick={() => setZoomed(true)}
        className="size-full"
      >
        <img
          src={url}
          alt=""
          referrerPolicy="no-referrer"
          onError={() => setBroken(true)}
          className="size-full bg-white"
          style={{ objectFit: fit }}
        />
      </button>
      {isZoomed && <ImageZoom url={url} onClose={() => setZoomed(false)} />}
    </>
  );
}
