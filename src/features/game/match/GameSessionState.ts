import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import type { AiDifficulty, GameAnalysisReport } from "../../../core/net/contract/game";
import type { GameMode } from "../../../core/net/contract/gameModes";
import type { GameWsConnectionState } from "./GameWsService";

/** What was chosen and paid for. */
export interface GameSetup {
  readonly uid: number;
  readonly nickname: string;
  readonly mode: GameMode;
  readonly deckId: number;
  readonly deckName: string;
  readonly targetRounds: number;
  readonly questionSeconds: number;
  readonly betSeconds: number;
  /** Answers count for the cards' schedule. */
  readonly syncFsrs: boolean;
  readonly aiMode: boolean;
  readonly aiDifficulty: AiDifficulty;
  /** The battle ticket: the gems that were paid. */
  readonly ticket: string;
}

/**
 * From the search for an opponent to the game itself. `found` shows who it is, `ready` counts down to the first
 * question.
 */
type GamePhase = "matching" | "found" | "ready" | "battle";

export interface GameSessionState {
  readonly phase: GamePhase;
  readonly connection: GameWsConnectionState;
  /** How long the server looks for people, and since when. */
  readonly search: { readonly startedAt: number; readonly lastsMs: number };
  readonly opponent?: { readonly name: string; readonly isAi: boolean };
  readonly secondsToStart: number;
  readonly snapshot?: GameRoomSnapshot;
  /** The options that the learner has picked in this round, in that order. */
  readonly selectedIndexes: readonly number[];
  readonly submitted: boolean;
  readonly analysis?: GameAnalysisReport;
  /** None will come. */
  readonly analysisWaitOver: boolean;
  /** The learner has left, or was sent away: the page closes. */
  readonly hasLeft: boolean;
}

export const isMultipleChoice = ({
  quizType,
  correctIndexes,
}: {
  quizType: string;
  correctIndexes: readonly number[];
}) => quizType === "multiple" || correctIndexes.length > 1;

/** A question with another card is a new round, whatever its number says. */
export function isNewRound(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined): boolean {
  if (room.status !== "inRound" || !room.question) return false;
  return (
    previous?.status !== "inRound" ||
    previous.currentRound !== room.currentRound ||
    previous.question?.cardId !== room.question.cardId
  );
}
