import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import type { Text } from "../../../core/text/Text";
import { gameModeInfos } from "../gameModeInfos";
import { texts } from "../texts";

/** `left` is a win only because the opponents have left, without being ahead. */
export type GameMatchOutcome = "victory" | "left" | "draw" | "defeat";

/** Whether all opponents have left. Does not apply to teams, which go on with the remaining players. */
const hasEndedAlone = ({ players, mode }: GameRoomSnapshot, uid: number) =>
  !sharedModeRules[mode].isTeam &&
  players.length > 1 &&
  players.every((player) => player.uid === uid || player.hasLeft);

export const correctCountOf = (room: GameRoomSnapshot | undefined, uid: number) =>
  Math.max(room?.players.find((player) => player.uid === uid)?.correctCount ?? 0, 0);

/** The score in this mode: rounds won if there are bets, otherwise correct answers. */
export const scoreOf = (room: GameRoomSnapshot, uid: number) =>
  gameModeInfos[room.mode].standing === "wins"
    ? (room.players.find((player) => player.uid === uid)?.wins ?? 0)
    : correctCountOf(room, uid);

/** Whether the player has the highest score. */
const isAhead = (room: GameRoomSnapshot, uid: number) =>
  room.players.every((player) => player.uid === uid || scoreOf(room, player.uid) < scoreOf(room, uid));

/** The outcome of a match for one of its players. */
export function outcomeOf(room: GameRoomSnapshot, uid: number): GameMatchOutcome {
  const { players, winnerUid, mode, currentRound, totalRounds, roundResult } = room;
  const mine = correctCountOf(room, uid);
  const theirs = Math.max(
    ...players.filter((player) => player.uid !== uid).map((player) => correctCountOf(room, player.uid)),
    0,
  );
  // If a player has given up, the counts do not decide.
  const isPlayedOut = currentRound >= totalRounds && !!roundResult;
  if (hasEndedAlone(room, uid)) return isAhead(room, uid) ? "victory" : "left";
  const hasWinner = !!winnerUid && !(gameModeInfos[mode].isDrawnByCount && isPlayedOut && mine === theirs);
  if (hasWinner) return winnerUid === uid ? "victory" : "defeat";
  if (players.length > 2 || mine === theirs) return "draw";
  return mine > theirs ? "victory" : "defeat";
}

/** What has decided between the winner and a player with the same score. `undefined` if the scores differ. */
function tieBreakOf(room: GameRoomSnapshot, uid: number) {
  const { players, winnerUid } = room;
  const rivals = players.filter(
    (player) => player.uid !== uid && !player.hasLeft && [uid, player.uid].includes(winnerUid ?? 0),
  );
  const equalRival = rivals.find((rival) => scoreOf(room, rival.uid) === scoreOf(room, uid));
  if (!equalRival) return undefined;
  return correctCountOf(room, equalRival.uid) === correctCountOf(room, uid)
    ? "fasterDetail"
    : "knewMoreDetail";
}

/** The comment on the outcome, with what has decided the match. */
export function commentOn(room: GameRoomSnapshot, uid: number): Text {
  const outcome = outcomeOf(room, uid);
  const isVictory = outcome === "victory";
  if (room.players.some((player) => player.uid === uid && player.hasLeft)) return texts.forfeitDetail;
  if (isVictory && sharedModeRules[room.mode].isTeam) return texts.passedDetail;
  if (isVictory && hasEndedAlone(room, uid)) return texts.leftBehindDetail;
  const tieBreak = outcome === "draw" ? undefined : tieBreakOf(room, uid);
  return tieBreak ? texts[tieBreak](isVictory) : texts[`${outcome}Detail`];
}
