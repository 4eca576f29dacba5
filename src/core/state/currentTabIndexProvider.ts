import { atom } from "./atom";

/** The selected tab of the home shell. Any screen can set it. */
export const currentTabIndexProvider = atom(0);

/** The positions of the tabs in `HomeShell`. */
export const homeTab = 0;
export const marketTab = 1;
export const gameTab = 2;
export const libraryTab = 3;

/** Hides the tab bar while a tab shows its own buttons at the bottom. */
export const isTabBarHiddenProvider = atom(false);
