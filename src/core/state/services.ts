import { type Clock, systemClock } from "../../platform/Clock";
import { deviceMediaStore, type MediaStore } from "../../platform/MediaStore";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { service } from "./service";

/** The phone's interfaces. Tests provide versions that work in memory. */

export const clockProvider = service<Clock>("clockProvider", () => systemClock);

/** Opened at start-up, before the container is created. */
export const preferenceStoreProvider = service<PreferenceStore>("preferenceStoreProvider");

export const mediaStoreProvider = service<MediaStore>("mediaStoreProvider", deviceMediaStore);
