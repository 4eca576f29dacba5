import type { Text } from "../../../core/text/Text";
import type { GameSfxCue } from "./gameCues";

interface Announcement {
  readonly words: Text;
  /** Played instead of the words if the phone has no voice, or the learner has turned it off. */
  readonly standIn?: GameSfxCue;
}

export const announcements = {
  matchFound: { words: { zh: "匹配成功", en: "Match found" }, standIn: "matchFound" },
  countdown3: { words: { zh: "三", en: "Three" }, standIn: "countdownBeep" },
  countdown2: { words: { zh: "二", en: "Two" }, standIn: "countdownBeep" },
  countdown1: { words: { zh: "一", en: "One" }, standIn: "countdown" },
  gameStart: { words: { zh: "开始", en: "Go" }, standIn: "go" },
  yourTurn: { words: { zh: "轮到你了", en: "Your turn" }, standIn: "go" },
  oppTurn: { words: { zh: "对手作答", en: "Their turn" }, standIn: "oppTurn" },
  correct: { words: { zh: "回答正确", en: "Correct" }, standIn: "correct" },
  wrong: { words: { zh: "回答错误", en: "Wrong" }, standIn: "wrong" },
  oppCorrect: { words: { zh: "对手答对了", en: "They got it right" }, standIn: "correct" },
  oppWrong: { words: { zh: "对手答错了", en: "They got it wrong" }, standIn: "wrong" },
  mateTurn: { words: { zh: "队友作答", en: "A teammate's turn" }, standIn: "oppTurn" },
  mateCorrect: { words: { zh: "队友答对了", en: "Your teammate got it right" }, standIn: "correct" },
  mateWrong: { words: { zh: "队友答错了", en: "Your teammate got it wrong" }, standIn: "wrong" },
  timeout: { words: { zh: "时间到", en: "Time is up" }, standIn: "wrong" },
  yourRound: { words: { zh: "请转动转盘", en: "Spin the wheel" }, standIn: "go" },
  oppRound: { words: { zh: "对手转动转盘", en: "They're spinning the wheel" }, standIn: "oppTurn" },
  buzzUnlock: { words: { zh: "抢答", en: "Buzz" }, standIn: "go" },
  buzzSuccess: { words: { zh: "抢到了，请作答", en: "You buzzed first" }, standIn: "buzzerHit" },
  buzzOther: { words: { zh: "对手抢到了", en: "They buzzed first" }, standIn: "oppTurn" },
  buzzReopened: { words: { zh: "再次抢答", en: "Buzz again" }, standIn: "go" },
  questionVoid: { words: { zh: "本题作废", en: "Nobody scores" }, standIn: "wrong" },
  gameOver: { words: { zh: "游戏结束", en: "Game over" } },
  victory: { words: { zh: "你赢了", en: "You win" }, standIn: "win" },
  defeat: { words: { zh: "你输了", en: "You lose" }, standIn: "lose" },
  oppLeft: { words: { zh: "对手已离开", en: "Your opponent left" }, standIn: "oppTurn" },
  tie: { words: { zh: "平局", en: "It's a draw" }, standIn: "oppTurn" },
} satisfies Record<string, Announcement>;

export type GameVoiceEvent = keyof typeof announcements;

export const announcementOf = (event: GameVoiceEvent): Announcement => announcements[event];
