import { silence } from "../../../platform/silence";
import type { CardAudioPlayer } from "./CardAudioPlayer";
import { startOfSegment } from "./CardAudioTrack";

/** The phone shows what is read on its lock screen, with buttons; so do headphones. */
export function showOnLockScreen(player: CardAudioPlayer) {
  const session = globalThis.navigator?.mediaSession;
  if (!session) return;
  const ground = layGround(player);
  const buttons: [MediaSessionAction, MediaSessionActionHandler][] = [
    ["play", player.resume],
    ["pause", player.pause],
    ["stop", player.close],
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
    ground(mustShow, isPlaying);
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

/**
 * A silence below all that is read. Words are short, and between two of them the phone would take its buttons away and
 * put the app to sleep. When the phone itself stops it, as for a call, or lets it go on, the reading follows.
 */
function layGround({ getState, pause, resume }: CardAudioPlayer) {
  const audio = new Audio();
  audio.loop = true;
  audio.addEventListener("pause", () => audio.paused && getState().isPlaying && pause());
  audio.addEventListener("play", () => !audio.paused && !getState().isPlaying && resume());
  return (isNeeded: boolean, isPlaying: boolean) => {
    if (!isNeeded) {
      audio.pause();
      if (audio.src) URL.revokeObjectURL(audio.src);
      audio.removeAttribute("src");
      audio.load();
    } else if (!isPlaying) audio.pause();
    else if (audio.paused) {
      audio.src ||= URL.createObjectURL(silence(10_000));
      // Where the phone wants silence, the reading finds out by itself.
      audio.play().catch(() => {});
    }
  };
}
