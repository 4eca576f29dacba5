import { pageKey } from "../../core/ui/navigator/Navigator";

/** The page of a match, from the search for an opponent to the result. Further matches reuse it. */
export const gamePage = pageKey("game");
