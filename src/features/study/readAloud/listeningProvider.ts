import { atom } from "../../../core/state/atom";
import type { CardAudioPlayer } from "./CardAudioPlayer";

/** The player, once somebody has listened to cards: until then nothing of it is fetched. */
export const listeningProvider = atom<CardAudioPlayer | undefined>(undefined);
