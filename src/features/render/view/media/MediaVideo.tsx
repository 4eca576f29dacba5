import { MissingPicture } from "./MissingPicture";
import { useMediaUrl } from "./mediaUrls";

/** A video from the media store. It only starts when the learner taps it. */
export function MediaVideo({ fileName }: { fileName: string }) {
  const url = useMediaUrl(fileName);
  if (url === null) return <MissingPicture name={fileName} isVideo />;
  return (
    // biome-ignore lint/a11y/useMediaCaption: decks contain no captions
    <video
      src={url}
      controls
      playsInline
      className="mx-auto my-2 block max-h-[38dvh] max-w-full rounded-xl"
    />
  );
}
