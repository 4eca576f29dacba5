import { useSyncExternalStore } from "react";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import QueueIcon from "~icons/material-symbols/queue-music-rounded";
import type { CardId } from "../../../core/db/ids";
import { useAtomValue } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { VirtualList } from "../../../core/ui/widgets/VirtualList";
import { cardItemProvider } from "../../cards/cardItemProvider";
import type { CardAudioPlayer } from "./CardAudioPlayer";
import { buildCardAudioTrack } from "./CardAudioTrack";
import { listeningProvider } from "./listeningProvider";
import { texts } from "./texts";

/** Lists the cards of the player. A tap plays one of them. */
export function PlaylistView() {
  const player = useAtomValue(listeningProvider);
  return player ? <Playlist player={player} /> : <EmptyPlaylist />;
}

function EmptyPlaylist() {
  const say = useText();
  return (
    <Page title={say(texts.playlist)}>
      <EmptyState icon={<QueueIcon />} title={say(texts.nothingQueued)} />
    </Page>
  );
}

function Playlist({ player }: { player: CardAudioPlayer }) {
  const say = useText();
  const close = useClosePage();
  const { playlist, currentIndex, isPlaying } = useSyncExternalStore(player.subscribe, player.getState);
  if (playlist.length === 0) return <EmptyPlaylist />;
  const current = playlist[currentIndex];
  const clear = () => {
    close();
    player.close();
  };
  return (
    <Page
      title={say(texts.playlist)}
      actions={
        <Button kind="quiet" onClick={clear}>
          {say(texts.clear)}
        </Button>
      }
      subheader={
        <h2 className="flex items-center gap-2 font-bold text-base">
          {say(texts.queued)}
          <span className="rounded-full bg-brand-soft px-2 py-0.5 text-brand text-xs">
            {say(texts.queuedCount(playlist.length))}
          </span>
        </h2>
      }
    >
      <VirtualList items={playlist} keyOf={(cardId) => cardId} estimatedHeight={66} startIndex={currentIndex}>
        {(cardId) => (
          <PlaylistRow
            cardId={cardId}
            isCurrent={cardId === current}
            isPlaying={isPlaying && cardId === current}
            onTap={() => (cardId === current ? player.togglePlay() : player.playAt(playlist.indexOf(cardId)))}
          />
        )}
      </VirtualList>
    </Page>
  );
}

interface PlaylistRowProps {
  cardId: CardId;
  isCurrent: boolean;
  isPlaying: boolean;
  onTap: () => void;
}

function PlaylistRow({ cardId, isCurrent, isPlaying, onTap }: PlaylistRowProps) {
  const say = useText();
  const { data: item } = useAtomValue(cardItemProvider(cardId));
  const track = item && buildCardAudioTrack(item, say);
  const Icon = isPlaying ? PauseIcon : PlayIcon;
  return (
    <button
      type="button"
      aria-current={isCurrent}
      onClick={onTap}
      className={classes(
        "flex min-h-16 w-full items-center gap-3 rounded-2xl border px-4 py-2.5 text-left",
        isCurrent ? "border-brand/50 bg-brand-soft" : "border-line bg-surface",
      )}
    >
      <span className="min-w-0 flex-1">
        <span className={classes("line-clamp-2 font-semibold text-sm", isCurrent && "text-brand")}>
          {track?.frontText || say(texts.cardNumber(cardId))}
        </span>
        <span className="line-clamp-2 text-muted text-xs">{track?.backText}</span>
      </span>
      <Icon className={classes("shrink-0 text-xl", isCurrent ? "text-brand" : "text-muted")} />
    </button>
  );
}
