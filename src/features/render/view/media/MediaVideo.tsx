import { useCallback, useRef } from "react";
import { requestAudioFocus } from "../../../../platform/audioFocus";
import { MissingPicture } from "./MissingPicture";
import { useMediaUrl } from "./mediaUrls";

/** A video from the media store. It only starts when the learner taps it. */
export function MediaVideo({ fileName }: { fileName: string }) {
  const url = useMediaUrl(fileName);
  // Not set by `ref`, which is empty while another page, such as that of the player, covers the card.
  const video = useRef<HTMLVideoElement>(undefined);
  const pause = useCallback(() => video.current?.pause(), []);
  if (url === null) return <MissingPicture name={fileName} isVideo />;
  return (
    // biome-ignore lint/a11y/useMediaCaption: decks contain no captions
    <video
      src={url}
      onPlay={(event) => {
        video.current = event.currentTarget;
        requestAudioFocus(pause);
      }}
      controls
      playsInline
      className="mx-auto my-2 block max-h-[38dvh] max-w-full rounded-xl"
    />
  );
}
