import { requestAudioFocus } from "../../../platform/audioFocus";
import { isMicrophoneOpen } from "../../../platform/openMediaStream";
import { silence } from "../../../platform/silence";
import type { CardAudioPlayer } from "./CardAudioPlayer";
import { startOfSegment } from "./CardAudioTrack";

/** Shows the player on the phone's lock screen, where its buttons control it, as do those of headphones. */
export function showOnLockScreen(player: CardAudioPlayer) {
  const session = globalThis.navigator?.mediaSession;
  if (!session) return;
  const updateBackgroundSound = createBackgroundSound(player);
  // Otherwise, a key of the headphones would play cards into a recording.
  const unlessRecording = (play: () => void) => () => isMicrophoneOpen() || play();
  // While the player is paused, a studied card plays its own sounds. The browser sends their keys here, too.
  const pauseAll = () => {
    player.pause();
    requestAudioFocus(player.pause);
  };
  const buttons: [MediaSessionAction, MediaSessionActionHandler][] = [
    ["play", unlessRecording(player.resume)],
    ["pause", pauseAll],
    ["stop", player.close],
    ["nexttrack", unlessRecording(player.next)],
    ["previoustrack", unlessRecording(player.previous)],
    ["seekto", ({ seekTime = 0 }) => player.seekTo(1000 * seekTime)],
  ];
  let isShown = false;
  player.subscribe(() => {
    const { playlist, title, track, segmentIndex, isPlaying } = player.getState();
    const mustShow = playlist.length > 0;
    if (mustShow !== isShown)
      for (const [action, run] of buttons) session.setActionHandler(action, mustShow ? run : null);
    isShown = mustShow;
    updateBackgroundSound(mustShow, isPlaying);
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
 * Plays silence in the background. Speech is short, and in the gaps the phone would remove the buttons and
 * suspend the app. If the phone pauses or resumes this sound, for example for a call, the player follows.
 */
function createBackgroundSound({ getState, pause, resume }: CardAudioPlayer) {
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
      // If the phone allows no sound, the player notices that by its own sounds.
      audio.play().catch(() => {});
    }
  };
}
