import type { GamePlayerState } from "../../../core/net/contract/game";
import { sameInBoth, type Text } from "../../../core/text/Text";
import { texts } from "../texts";

/** The name of a player, or "study buddy" if there is none. */
export const gamePlayerDisplayName = ({ name }: Pick<GamePlayerState, "name">): Text =>
  !name || name === texts.studyBuddy.zh ? texts.studyBuddy : sameInBoth(name);
