import type { Text } from "../../../core/text/Text";
import type { GameSfxCue } from "./gameCues";

interface Announcement {
  readonly says: Text;
  /** Played instead of the words if the phone has no voice, or the learner has turned it off. */
  readonly standIn?: GameSfxCue;
}

export const announcements = {
  matchFound: { says: { zh: "匹配成功", en: "Match found" }, standIn: "matchFound" },
  countdown3: { says: { zh: "三", en: "Three" }, standIn: "countdownBeep" },
  countdown2: { says: { zh: "二", en: "Two" }, standIn: "countdownBeep" },
  countdown1: { says: { zh: "一", en: "One" }, standIn: "countdown" },
  gameStart: { says: { zh: "开始", en: "Go" }, standIn: "go" },
  yourTurn: { says: { zh: "轮到你了", en: "Your turn" }, standIn: "go" },
  oppTurn: { says: { zh: "对手作答", en: "Their turn" }, standIn: "oppTurn" },
  correct: { says: { zh: "回答正确", en: "Correct" }, standIn: "correct" },
  wrong: { says: { zh: "回答错误", en: "Wrong" }, standIn: "wrong" },
  oppCorrect: { says: { zh: "对手答对了", en: "They got it right" }, standIn: "correct" },
  oppWrong: { says: { zh: "对手答错了", en: "They got it wrong" }, standIn: "wrong" },
  mateTurn: { says: { zh: "队友作答", en: "A teammate's turn" }, standIn: "oppTurn" },
  mateCorrect: { says: { zh: "队友答对了", en: "Your teammate got it right" }, standIn: "correct" },
  mateWrong: { says: { zh: "队友答错了", en: "Your teammate got it wrong" }, standIn: "wrong" },
  timeout: { says: { zh: "时间到", en: "Time is up" }, standIn: "wrong" },
  yourRound: { says: { zh: "请转动转盘", en: "Spin the wheel" }, standIn: "go" },
  oppRound: { says: { zh: "对手转动转盘", en: "They're spinning the wheel" }, standIn: "oppTurn" },
  buzzUnlock: { says: { zh: "抢答", en: "Buzz" }, standIn: "go" },
  buzzSuccess: { says: { zh: "抢到了，请作答", en: "You buzzed first" }, standIn: "buzzerHit" },
  buzzOther: { says: { zh: "对手抢到了", en: "They buzzed first" }, standIn: "oppTurn" },
  buzzReopened: { says: { zh: "再次抢答", en: "Buzz again" }, standIn: "go" },
  questionVoid: { says: { zh: "本题作废", en: "Nobody scores" }, standIn: "wrong" },
  gameOver: { says: { zh: "游戏结束", en: "Game over" } },
  victory: { says: { zh: "你赢了", en: "You win" }, standIn: "win" },
  defeat: { says: { zh: "你输了", en: "You lose" }, standIn: "lose" },
  oppLeft: { says: { zh: "对手已离开", en: "Your opponent left" }, standIn: "oppTurn" },
  tie: { says: { zh: "平局", en: "It's a draw" }, standIn: "oppTurn" },
} satisfies Record<string, Announcement>;

export type GameVoiceEvent = keyof typeof announcements;

export const announcementOf = (event: GameVoiceEvent): Announcement => announcements[event];
