import type { MessageOf, SentMessage } from "../../../src/core/net/contract/channel";
import type { GameRoomSnapshot } from "../../../src/core/net/contract/GameRoomSnapshot";
import type { AiDifficulty, gameChannel } from "../../../src/core/net/contract/game";
import type { GameMode } from "../../../src/core/net/contract/gameModes";
import type { DeckQuestion } from "../../market/makeQuestions";

export type FromServer = SentMessage<typeof gameChannel.fromServer>;
export type FromApp = MessageOf<typeof gameChannel.fromApp>;

/** A player's number: that of the account, or one of the server's own. */
export type Uid = number;

export interface RoomQuestion extends DeckQuestion {
  readonly id: number;
}

export interface Given {
  readonly indexes: readonly number[];
  readonly isRight: boolean;
  /** False where the time ran out. */
  readonly isAnswered: boolean;
  /** By the server's clock. */
  readonly timeMs: number;
}

export interface Seat {
  readonly uid: Uid;
  readonly name: string;
  /** How good, for a player of the server's own. */
  readonly ai: AiDifficulty | undefined;
  /** Has come into the room, and then said that the match may begin. */
  readonly hasJoined: boolean;
  readonly isReady: boolean;
  /** Since when the connection is gone. */
  readonly awaySince: number | undefined;
  /** Has given up. */
  readonly isOut: boolean;
  readonly lives: number;
  readonly correct: number;
  /** For the right answers: a quick guess is worth nothing. */
  readonly timeMs: number;
  /** Rounds won, where that is not the same as being right. */
  readonly wins: number;
  readonly mistakes: readonly { readonly question: RoomQuestion; readonly given: Given }[];
}

export type PhaseName =
  /** For both to come and say that they are ready. */
  | "waiting"
  | "starting"
  | "betting"
  /** The wheel turns on both phones. */
  | "spinning"
  /** A question lies open until somebody takes it. */
  | "buzzing"
  | "answering"
  | "settled"
  | "over";

/** What one of the server's own players is about to do. */
export interface Plan {
  readonly at: number;
  readonly uid: Uid;
  readonly act: "answer" | "buzz" | "bet";
}

export interface GameRoom {
  readonly id: string;
  readonly mode: GameMode;
  readonly questions: readonly RoomQuestion[];
  readonly seats: readonly Seat[];
  /** The seats in the order of their turns. In the arena, the first is the champion and the second the challenger. */
  readonly order: readonly Uid[];
  readonly phase: { readonly name: PhaseName; readonly since: number; readonly until: number };
  /** Counted from 1. */
  readonly round: number;
  /** Whose answers the question waits for. */
  readonly asked: readonly Uid[];
  readonly given: ReadonlyMap<Uid, Given>;
  /** A team tries the same question until somebody knows it: who has tried, and whether it is done with. */
  readonly tried: readonly Uid[];
  readonly isDone: boolean;
  readonly bets: ReadonlyMap<Uid, number>;
  /** Who took over the question of another. */
  readonly interceptor: Uid | undefined;
  /** The last ones that the wheel chose. */
  readonly chosen: readonly Uid[];
  readonly plans: readonly Plan[];
  readonly winner: Uid;
  /** Rounds that were paid for and never played, because somebody has left. */
  readonly unplayed: number;
  /** What everybody in the room has been told so far. */
  readonly snapshot: GameRoomSnapshot;
}

/** What is said to one player, or to all. */
export interface Said {
  readonly to?: Uid;
  readonly message: FromServer;
}
