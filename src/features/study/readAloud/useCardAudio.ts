import { useEffect, useState, useSyncExternalStore } from "react";
import type { CardAudioPlayer, CardAudioPlayerState } from "./CardAudioPlayer";
import { startOfSegment } from "./CardAudioTrack";

const tickMs = 500;

/** The player's state, with the position in the card, estimated by the likely lengths of its segments. */
export function useCardAudio(player: CardAudioPlayer) {
  const state = useSyncExternalStore(player.subscribe, player.getState);
  const [now, setNow] = useState(0);
  const { isPlaying } = state;
  useEffect(() => {
    if (!isPlaying) return;
    const timer = setInterval(() => setNow(performance.now()), tickMs);
    return () => clearInterval(timer);
  }, [isPlaying]);
  const isWaiting = isPlaying && state.segmentSince === Number.POSITIVE_INFINITY;
  return { ...state, ...progressAt(state, now), isWaiting };
}

function progressAt({ track, segmentIndex, segmentSince, isPlaying }: CardAudioPlayerState, now: number) {
  if (!track) return { positionMs: 0, durationMs: 0 };
  const elapsed = isPlaying ? Math.max(0, now - segmentSince) : 0;
  const length = track.segments[segmentIndex]?.estimatedMs ?? 0;
  return {
    positionMs: startOfSegment(track, segmentIndex) + Math.min(elapsed, length),
    durationMs: startOfSegment(track, track.segments.length),
  };
}
