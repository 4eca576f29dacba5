import type { ReactNode } from "react";
import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type { GamePlayerState } from "../../../core/net/contract/game";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import type { GameBattle } from "./GameBattle";
import { gamePlayerDisplayName } from "./gamePlayerDisplayName";
import { ArenaStatusBanner, RelayStatusBanner } from "./ModeBanner";

interface ModeViewProps {
  battle: GameBattle;
  room: GameRoomSnapshot;
}

/** What a mode shows beside the usual. */
export interface ModeViews {
  /** Over the question. */
  Banner?: (props: ModeViewProps) => ReactNode;
  /** In place of the question, for as long as it draws something. */
  Stage?: (props: ModeViewProps & { question: ReactNode }) => ReactNode;
  /** Lies over question or stage. */
  Overlay?: (props: ModeViewProps) => ReactNode;
  /** Beside a player's name. */
  badge?: (player: GamePlayerState, battle: GameBattle) => ReactNode;
}

function useActivePlayer({ battle, room }: ModeViewProps, usual: Text) {
  const say = useText();
  const uid = room.activePlayer ?? 0;
  const player = room.players.find((player) => player.uid === uid);
  const name = player ? gamePlayerDisplayName(player) : usual;
  return { isMe: uid === battle.myUid, name: say(name) };
}

/** Modes without an entry show nothing of their own. */
export const modeViews: Readonly<Record<string, ModeViews>> = {
  relay: {
    Banner(props) {
      const { isMe, name } = useActivePlayer(props, texts.teammate);
      return <RelayStatusBanner teamLives={props.room.players[0]?.hp ?? 5} runner={name} isMe={isMe} />;
    },
  },
  arena: {
    Banner(props) {
      const { isMe, name } = useActivePlayer(props, texts.championName);
      return <ArenaStatusBanner champion={name} isMe={isMe} />;
    },
  },
};
