import { useCallback, useSyncExternalStore } from "react";
import { useAtomValue } from "../../../core/state/atom";
import type { CardAudioPlayerState } from "./CardAudioPlayer";
import { listeningProvider } from "./listeningProvider";

const noSubscription = () => () => {};

/** What the player does, once somebody has listened to cards. */
export function useListening(): CardAudioPlayerState | undefined {
  const player = useAtomValue(listeningProvider);
  const getState = useCallback(() => player?.getState(), [player]);
  return useSyncExternalStore(player?.subscribe ?? noSubscription, getState);
}
