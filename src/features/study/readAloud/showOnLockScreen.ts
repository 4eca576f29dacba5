import type { CardAudioPlayer } from "./CardAudioPlayer";
import { startOfSegment } from "./CardAudioTrack";

/** The phone shows what is read on its lock screen, with buttons; so do headphones. */
export function showOnLockScreen(player: CardAudioPlayer) {
  const session = globalThis.navigator?.mediaSession;
  if (!session) return;
  const buttons: [MediaSessionAction, MediaSessionActionHandler][] = [
    ["play", player.resume],
    ["pause", player.pause],
    ["nexttrack", player.next],
    ["previoustrack", player.previous],
    ["seekto", ({ seekTime = 0 }) => player.seekTo(1000 * seekTime)],
  ];
  let isShown = false;
  player.subscribe(() => {
    const { playlist, title, track, segmentIndex, isPlaying } = player.getState();
    const mustShow = playlist.length > 0;
    if (mustShow !== isShown)
      for (const [action, run] of buttons) session.setActionHandler(action, mustShow ? run : null);
    isShown = mustShow;
    session.playbackState = mustShow ? (isPlaying ? "playing" : "paused") : "none";
    session.metadata =
      mustShow && track ? new MediaMetadata({ title: track.frontText || title, artist: title }) : null;
    const duration = track ? startOfSegment(track, track.segments.length) / 1000 : 0;
    if (mustShow && track && duration > 0)
      session.setPositionState({
        duration,
        position: Math.min(startOfSegment(track, segmentIndex) / 1000, duration),
      });
  });
}
