import type { GamePlayerState } from "../../../core/net/contract/game";
import { sameInBoth, type Text } from "../../../core/text/Text";
import { texts } from "../texts";

/** Whoever has no name is a study buddy. */
export const gamePlayerDisplayName = ({ name }: Pick<GamePlayerState, "name">): Text =>
  !name || name === texts.studyBuddy.zh ? texts.studyBuddy : sameInBoth(name);
