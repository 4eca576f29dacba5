import { useSyncExternalStore } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import NextIcon from "~icons/material-symbols/skip-next-rounded";
import { bottomControls } from "../../../core/ui/bottomControls";
import { classes } from "../../../core/ui/classes";
import { focusTitle } from "../../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { musicPlayerPage, playlistPage } from "../pages";
import type { CardAudioPlayer } from "./CardAudioPlayer";
import "./readAloud.css";
import { texts } from "./texts";
import { useCardAudio } from "./useCardAudio";

/** Controls the player while other pages are open. */
export function MiniPlayerBottomBar({ player }: { player: CardAudioPlayer }) {
  const say = useText();
  const navigator = useNavigator();
  const layers = useSyncExternalStore(navigator.subscribe, navigator.getLayers);
  const { title, playlist, track, isPlaying, error, positionMs, durationMs } = useCardAudio(player);
  const openPage = layers.findLast(({ kind, isOpen }) => kind === "page" && isOpen)?.page;
  const isShownAbove = openPage?.name === musicPlayerPage.name || openPage?.name === playlistPage.name;
  if (playlist.length === 0 || isShownAbove) return null;
  return (
    <section
      ref={bottomControls}
      aria-label={say(texts.title)}
      className="mini-player shrink-0 border-line border-t bg-surface pb-[env(safe-area-inset-bottom)]"
    >
      <div
        aria-hidden
        className="h-0.5 origin-left bg-brand transition-transform duration-500 ease-linear"
        style={{ transform: `scaleX(${durationMs ? positionMs / durationMs : 0})` }}
      />
      <div className="mx-auto flex max-w-3xl items-center pr-1 pl-4">
        <button
          type="button"
          className="min-w-0 flex-1 py-2 text-left"
          onClick={() => navigator.push(musicPlayerPage, {})}
        >
          <span className="sr-only">{say(texts.openPlayer)}: </span>
          <span className="block truncate font-semibold text-sm">{track?.frontText || title}</span>
          <span className={classes("block truncate text-xs", error ? "text-danger" : "text-muted")}>
            {error ? say(error) : title}
          </span>
        </button>
        <IconButton
          icon={isPlaying ? <PauseIcon /> : <PlayIcon />}
          label={say(isPlaying ? texts.pause : texts.play)}
          onClick={player.togglePlay}
        />
        <IconButton icon={<NextIcon />} label={say(texts.nextCard)} onClick={player.next} />
        <IconButton
          icon={<CloseIcon />}
          label={say(texts.exit)}
          onClick={({ currentTarget }) => {
            player.close();
            // For keyboards and screen readers: this button disappears.
            const pages = currentTarget.closest("section")?.previousElementSibling;
            if (pages instanceof HTMLElement) focusTitle(pages);
          }}
        />
      </div>
    </section>
  );
}
