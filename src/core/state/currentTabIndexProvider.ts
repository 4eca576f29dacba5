import { atom } from "./atom";

/** The selected tab of the home shell; any screen switches tabs by setting it. */
export const currentTabIndexProvider = atom(0);

/** Places in the row of tabs that `HomeShell` shows. */
export const homeTab = 0;
export const marketTab = 1;
export const gameTab = 2;
export const libraryTab = 3;

/** While a tab shows buttons of its own at the bottom, the row of tabs makes way. */
export const isTabBarAsideProvider = atom(false);
