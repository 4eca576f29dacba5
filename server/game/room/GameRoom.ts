import type { MessageOf, SentMessage } from "../../../src/core/net/contract/channel";
import type { GameRoomSnapshot } from "../../../src/core/net/contract/GameRoomSnapshot";
import type { AiDifficulty, gameChannel } from "../../../src/core/net/contract/game";
import type { GameMode } from "../../../src/core/net/contract/gameModes";
import type { DeckQuestion } from "../../market/makeQuestions";

export type FromServer = SentMessage<typeof gameChannel.fromServer>;
export type FromApp = MessageOf<typeof gameChannel.fromApp>;

/** The id of a player: that of the account, or an AI player's from `firstAiUid` on. */
export type Uid = number;

export interface RoomQuestion extends DeckQuestion {
  readonly id: number;
}

export interface PlayerAnswer {
  readonly indexes: readonly number[];
  readonly isRight: boolean;
  /** False if the time ran out. */
  readonly isAnswered: boolean;
  /** Measured by the server's clock. */
  readonly timeMs: number;
}

export interface Seat {
  readonly uid: Uid;
  readonly name: string;
  /** The level of an AI player. `undefined` for learners. */
  readonly ai: AiDifficulty | undefined;
  readonly hasJoined: boolean;
  readonly isReady: boolean;
  /** When the connection was lost. `undefined` while the player is connected. */
  readonly awaySince: number | undefined;
  /** The player has left, or was disconnected for too long. */
  readonly isOut: boolean;
  readonly lives: number;
  readonly correct: number;
  /** The time of all correct answers, which breaks ties. Fast wrong answers do not help. */
  readonly timeMs: number;
  /** Rounds won, in modes where a correct answer is not enough to win one. */
  readonly wins: number;
  readonly mistakes: readonly { readonly question: RoomQuestion; readonly answer: PlayerAnswer }[];
}

export type PhaseName =
  /** Until all players are ready. */
  | "waiting"
  | "starting"
  | "betting"
  /** The phones show the spinning wheel. */
  | "spinning"
  /** Until a player buzzes. */
  | "buzzing"
  | "answering"
  | "settled"
  | "over";

/** A scheduled action of an AI player. */
export interface Plan {
  readonly at: number;
  readonly uid: Uid;
  readonly action: "answer" | "buzz" | "bet";
}

export interface GameRoom {
  readonly id: string;
  readonly mode: GameMode;
  readonly questions: readonly RoomQuestion[];
  readonly seats: readonly Seat[];
  /** The players in the order of their turns. In arena mode: champion, challenger, then the others. */
  readonly order: readonly Uid[];
  readonly phase: { readonly name: PhaseName; readonly since: number; readonly until: number };
  /** Counted from 1. */
  readonly round: number;
  /** The players who have to answer the question. */
  readonly answerers: readonly Uid[];
  readonly answers: ReadonlyMap<Uid, PlayerAnswer>;
  /** In team mode, who has tried the question. The others try it too, until one of them is right. */
  readonly triedBy: readonly Uid[];
  /** Whether the question is done, so that the next round has another one. */
  readonly isQuestionDone: boolean;
  readonly bets: ReadonlyMap<Uid, number>;
  /** The player who answers after another one was wrong or too slow. */
  readonly interceptor: Uid | undefined;
  /** The players that the wheel has chosen in earlier rounds. */
  readonly wheelPicks: readonly Uid[];
  readonly plans: readonly Plan[];
  readonly winner: Uid;
  /** Rounds to refund, because a player left before they were played. */
  readonly unplayedRounds: number;
  /** The state that the messages so far have produced on the phones. Players who reconnect receive it. */
  readonly snapshot: GameRoomSnapshot;
}

/** A message to one player. Without `to`, it goes to all. */
export interface RoomMessage {
  readonly to?: Uid;
  readonly message: FromServer;
}
