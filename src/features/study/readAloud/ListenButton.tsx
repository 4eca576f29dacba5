import PauseIcon from "~icons/material-symbols/pause-rounded";
import ListenIcon from "~icons/material-symbols/volume-up-rounded";
import type { CardId } from "../../../core/db/ids";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { listeningProvider } from "./listeningProvider";
import { listenToCards } from "./listenToCards";
import { texts } from "./texts";
import { useListening } from "./useListening";

/** Reads one card aloud. If the player is at this card, the button pauses and resumes it. */
export function ListenButton({ cardId, title }: { cardId: CardId; title: string }) {
  const say = useText();
  const player = useAtomValue(listeningProvider);
  const listen = useSetAtom(listenToCards);
  const state = useListening();
  const isCurrent = state !== undefined && state.playlist[state.currentIndex] === cardId;
  const isHeard = isCurrent && state.isPlaying;
  return (
    <IconButton
      icon={isHeard ? <PauseIcon /> : <ListenIcon />}
      label={say(isHeard ? texts.pause : texts.listenToCard)}
      onClick={() => (isCurrent ? player?.togglePlay() : listen({ title, cardIds: [cardId] }))}
    />
  );
}
