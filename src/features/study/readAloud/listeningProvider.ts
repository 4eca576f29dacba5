import { atom } from "../../../core/state/atom";
import type { CardAudioPlayer } from "./CardAudioPlayer";

/** The player, or `undefined` before its first use. Its code is only loaded then. */
export const listeningProvider = atom<CardAudioPlayer | undefined>(undefined);
