import { useCallback, useSyncExternalStore } from "react";
import { useAtomValue } from "../../../core/state/atom";
import type { CardAudioPlayerState } from "./CardAudioPlayer";
import { listeningProvider } from "./listeningProvider";

const noSubscription = () => () => {};

/** The player's state, or `undefined` before its first use. */
export function useListening(): CardAudioPlayerState | undefined {
  const player = useAtomValue(listeningProvider);
  const getState = useCallback(() => player?.getState(), [player]);
  return useSyncExternalStore(player?.subscribe ?? noSubscription, getState);
}
