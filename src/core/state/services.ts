import { type Clock, systemClock } from "../../platform/Clock";
import { deviceMediaStore, type MediaStore } from "../../platform/MediaStore";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { service } from "./service";

/** What the phone gives, for everyone in the container. Tests provide the in-memory twins. */

export const clockProvider = service<Clock>("clockProvider", () => systemClock);

/** Opened at start-up, before there is a container. */
export const preferenceStoreProvider = service<PreferenceStore>("preferenceStoreProvider");

export const mediaStoreProvider = service<MediaStore>("mediaStoreProvider", deviceMediaStore);
