import { atom } from "../core/state/atom";

export const homeTabs = ["home", "market", "game", "library", "me"] as const;
export type HomeTabName = (typeof homeTabs)[number];

/** The selected tab of the home shell; any screen switches tabs by setting it. */
export const currentTabIndexProvider = atom(0);
