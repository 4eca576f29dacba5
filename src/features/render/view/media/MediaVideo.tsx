import { useCallback, useEffect, useRef } from "react";
import { requestAudioFocus } from "../../../../platform/audioFocus";
import { unloadSound } from "../../../../platform/playSound";
import { useCardSide } from "./CardSideContext";
import { MissingPicture } from "./MissingPicture";
import { useMediaUrl } from "./mediaUrls";

/** A video from the media store. It only starts when the learner taps it, and pauses when it is out of view. */
export function MediaVideo({ fileName }: { fileName: string }) {
  const { isInView } = useCardSide();
  const url = useMediaUrl(fileName);
  // Not set by `ref`, which is empty while another page, such as that of the player, covers the card.
  const video = useRef<HTMLVideoElement>(undefined);
  const pause = useCallback(() => video.current?.pause(), []);
  useEffect(() => {
    if (!isInView) pause();
    return () => {
      // The video stays in the document while a page covers the card.
      if (video.current?.isConnected) pause();
      else if (video.current) unloadSound(video.current);
    };
  }, [isInView, pause]);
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
