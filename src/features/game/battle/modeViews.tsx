import type { ReactNode } from "react";
import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type { GamePlayerState } from "../../../core/net/contract/game";
import { useAtomValue } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { BlindBetStage, ConfidenceBadge } from "../modes/blind/BlindBetStage";
import type { BlindModeController } from "../modes/blind/BlindModeController";
import { BlindRoundBanner } from "../modes/blind/BlindRoundBanner";
import type { RouletteModeController } from "../modes/roulette/RouletteModeController";
import { RouletteStage } from "../modes/roulette/RouletteStage";
import { SpeedBuzzButton } from "../modes/speed/SpeedBuzzButton";
import type { SpeedModeController } from "../modes/speed/SpeedModeController";
import { texts } from "../texts";
import { gamePlayerDisplayName } from "../view/gamePlayerDisplayName";
import type { GameBattle } from "./GameBattle";
import { ArenaStatusBanner, RelayStatusBanner } from "./ModeBanner";

interface ModeViewProps {
  battle: GameBattle;
  room: GameRoomSnapshot;
}

/** What a mode shows beside the usual. */
interface ModeViews {
  /** Over the question. */
  Banner?: (props: ModeViewProps) => ReactNode;
  /** In place of the question, for as long as it draws something. */
  Stage?: (props: ModeViewProps & { question: ReactNode }) => ReactNode;
  /** Lies over question or stage. */
  Overlay?: (props: ModeViewProps) => ReactNode;
  /** Beside a player's name. */
  badge?: (player: GamePlayerState, battle: GameBattle) => ReactNode;
  /** Under the question, where the seconds are not those to answer. */
  timeHint?: (battle: GameBattle, secondsLeft: number) => Text | undefined;
  /** Said on the question while it is nobody's turn. */
  waiting?: (props: ModeViewProps) => Text;
}

/** Nobody before the first question. */
function useActivePlayer({ battle, room }: ModeViewProps) {
  const say = useText();
  const player = room.players.find(({ uid }) => uid === room.activePlayer);
  return player && { isMe: player.uid === battle.myUid, name: say(gamePlayerDisplayName(player)) };
}

const speedOf = ({ controller }: GameBattle) => controller as SpeedModeController;

/** Modes without an entry show nothing of their own. */
export const modeViews: Readonly<Record<string, ModeViews>> = {
  roulette: {
    Stage({ battle, question }) {
      const controller = battle.controller as RouletteModeController;
      if (!controller.wheel) return question;
      return <RouletteStage wheel={controller.wheel} controller={controller} />;
    },
  },
  speed: {
    Overlay({ battle, room }) {
      const { left } = useAtomValue(battle.countdown);
      const { phase, hasFailed, isBuzzing, buzz } = speedOf(battle);
      if (room.status !== "inRound" || phase !== "buzzing" || hasFailed) return null;
      return <SpeedBuzzButton secondsLeft={left} isBuzzing={isBuzzing} onBuzz={buzz} />;
    },
    timeHint: (battle, left) => (speedOf(battle).phase === "reading" ? texts.readFirst(left) : undefined),
    waiting({ battle, room }) {
      if (room.status !== "inRound") return texts.nobodyScored;
      const { phase, hasFailed } = speedOf(battle);
      if (phase === "reading") return texts.readQuestion;
      return hasFailed ? texts.triedAlready : texts.whoIsFirst;
    },
  },
  blind: {
    Stage({ battle, room, question }) {
      const countdown = useAtomValue(battle.countdown);
      const { bet, placeBet } = battle.controller as BlindModeController;
      if (room.status !== "betting") return question;
      return <BlindBetStage bet={bet} countdown={countdown} onBet={placeBet} />;
    },
    Banner: ({ battle, room }) =>
      (room.status === "inRound" || room.status === "roundSettle") && (
        <BlindRoundBanner room={room} myUid={battle.myUid} />
      ),
    badge: ({ confidence, betLocked }) => betLocked && <ConfidenceBadge level={confidence} />,
  },
  relay: {
    Banner(props) {
      const runner = useActivePlayer(props);
      return runner && <RelayStatusBanner teamLives={props.room.players[0]!.hp} {...runner} />;
    },
  },
  arena: {
    Banner(props) {
      const champion = useActivePlayer(props);
      return champion && <ArenaStatusBanner {...champion} />;
    },
  },
};
