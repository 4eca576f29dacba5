import { pageKey } from "../../core/ui/navigator/Navigator";

/** The game that was begun, from the search for an opponent to its result, and those that follow it. */
export const gamePage = pageKey("game");
