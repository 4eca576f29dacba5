import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type { AiDifficulty, GameAnalysisReport } from "../../../core/net/contract/game";
import { type GameMode, sharedModeRules } from "../../../core/net/contract/gameModes";
import type { GameWsConnectionState } from "./GameWsService";

/** What the learner has chosen and paid for. */
export interface GameSetup {
  readonly uid: number;
  readonly nickname: string;
  readonly mode: GameMode;
  readonly deckId: number;
  readonly deckName: string;
  readonly targetRounds: number;
  readonly questionSeconds: number;
  readonly betSeconds: number;
  /** Whether answers count as reviews of the learner's cards. */
  readonly syncFsrs: boolean;
  readonly aiMode: boolean;
  readonly aiDifficulty: AiDifficulty;
  /** Shows the server that the match is paid. */
  readonly ticket: string;
}

/** `found` shows the opponent, `ready` counts down to the first question. */
type GamePhase = "matching" | "found" | "ready" | "battle";

export interface GameSessionState {
  readonly phase: GamePhase;
  readonly connection: GameWsConnectionState;
  /** When the search began, and how long the server looks for other learners. */
  readonly search: { readonly startedAt: number; readonly lastsMs: number };
  readonly opponent?: { readonly name: string; readonly isAi: boolean };
  readonly secondsToStart: number;
  readonly snapshot?: GameRoomSnapshot;
  /** The options that the learner has selected in this round, in the order of selection. */
  readonly selectedIndexes: readonly number[];
  readonly submitted: boolean;
  readonly analysis?: GameAnalysisReport;
  /** The server has sent no analysis in time. */
  readonly analysisWaitOver: boolean;
  /** The match was left or has failed, so the page closes. */
  readonly hasLeft: boolean;
}

export const isMultipleChoice = ({
  quizType,
  correctIndexes,
}: {
  quizType: string;
  correctIndexes: readonly number[];
}) => quizType === "multiple" || correctIndexes.length > 1;

/**
 * Whether a new question has arrived, or a teammate's for another try. The result in between may have been lost
 * with the connection. Another card is a new question, even with the same round number.
 */
export function isNewRound(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined): boolean {
  if (room.status !== "inRound" || !room.question) return false;
  return (
    previous?.status !== "inRound" ||
    previous.currentRound !== room.currentRound ||
    previous.question?.cardId !== room.question.cardId ||
    (sharedModeRules[room.mode].isTeam === true && previous.activePlayer !== room.activePlayer)
  );
}
