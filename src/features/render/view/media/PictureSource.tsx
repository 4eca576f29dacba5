import { type ReactNode, useState } from "react";
import DownloadIcon from "~icons/material-symbols/cloud-download-outline-rounded";
import { useText } from "../../../../core/ui/useText";
import { MissingPicture } from "./MissingPicture";
import { classifyInlineImage } from "./mediaReference";
import { useMediaUrl } from "./mediaUrls";
import { texts } from "./texts";

/** Pictures on the web that the learner has loaded. Their servers know about the learner already. */
const allowedPictures = new Set<string>();

interface PictureSourceProps {
  /** As written in the card. */
  src: string;
  children: (url: string) => ReactNode;
}

/** Finds the picture that a card refers to: in the media store, in a data URL or on the web. */
export function PictureSource({ src, children }: PictureSourceProps) {
  const say = useText();
  const kind = classifyInlineImage(src);
  const [isAllowed, setAllowed] = useState(() => allowedPictures.has(src));
  if (kind === "notFound") return <MissingPicture name={src} />;
  if (kind === "localFile") return <MediaPicture src={src}>{children}</MediaPicture>;
  if (kind === "dataUri" || isAllowed) return children(src);
  const load = () => {
    allowedPictures.add(src);
    setAllowed(true);
  };
  // Loading it would tell its server who studies this deck, and when. So the learner decides.
  return (
    <button type="button" className="card-picture-note" onClick={load}>
      <DownloadIcon className="shrink-0 text-xl" />
      {say(texts.pictureFromWeb)}
    </button>
  );
}

function MediaPicture({ src, children }: PictureSourceProps) {
  const url = useMediaUrl(src);
  if (url === undefined) return null;
  return url ? children(url) : <MissingPicture name={src} />;
}
