import type { ComponentType, SVGProps } from "react";
import SpeedIcon from "~icons/material-symbols/bolt-rounded";
import RouletteIcon from "~icons/material-symbols/casino";
import SurvivalIcon from "~icons/material-symbols/favorite-rounded";
import RelayIcon from "~icons/material-symbols/groups-rounded";
import BlindIcon from "~icons/material-symbols/psychology-rounded";
import TurnIcon from "~icons/material-symbols/swords-rounded";
import ArenaIcon from "~icons/material-symbols/trophy-rounded";
import type { GameMode } from "../../core/net/contract/gameModes";
import type { Text } from "../../core/text/Text";

/** How the app presents a mode. Its price, and whether it is open, come from the server. */
interface GameModeInfo {
  /** The number of players and the style of play, with a `·` between them. */
  readonly subtitle: Text;
  readonly tag?: Text;
  /** Highlights the tag. */
  readonly isHot?: true;
  readonly Icon: ComponentType<SVGProps<SVGSVGElement>>;
  /** The gradient of its picture, from top left to bottom right. */
  readonly colours: readonly [string, string];
  /** What the score counts. By default, correct answers. */
  readonly standing?: "lives" | "wins";
  /** Equal counts of correct answers are a draw, whoever was faster. */
  readonly isDrawnByCount?: true;
  readonly summary: Text;
  readonly rules: readonly Text[];
}

export const gameModeInfos: Readonly<Record<GameMode, GameModeInfo>> = {
  roulette: {
    subtitle: { zh: "2 人 · 随机抽题", en: "2 Players · Random Draw" },
    tag: { zh: "热门", en: "Hot" },
    isHot: true,
    Icon: RouletteIcon,
    colours: ["#f97316", "#ef4444"],
    isDrawnByCount: true,
    summary: {
      zh: "轮盘随机决定本轮谁答题，内置动态机会平衡机制避免连续落空。不计得分，纯粹以答对题数决胜负。",
      en: "The wheel picks who answers and makes sure nobody waits too long. The most correct answers wins.",
    },
    rules: [
      {
        zh: "双方选定同一个卡包，全部题目进入「轮盘题库池」。",
        en: "Both of you play the same deck, with all its questions in the pool.",
      },
      {
        zh: "轮盘交替转动随机选人，若一方连续未抽中则触发动态机会补偿，保证答题机会公平。",
        en: "You take turns spinning. If you're passed over a few times, your chances go up.",
      },
      {
        zh: "限时作答选择题：答对计 1 题；答错或超时，对方可以接着作答。",
        en: "A correct answer scores 1. If it's wrong or time runs out, the other player can take the question.",
      },
      {
        zh: "胜利条件：全部回合结束后答对题数多者获胜；若题数相同则判定为平局。",
        en: "After the last round, the most correct answers wins. If you're level, it's a draw.",
      },
    ],
  },
  survival: {
    subtitle: { zh: "双人 · Roguelike爬关", en: "2 Players · Roguelike" },
    tag: { zh: "生存", en: "Lives" },
    Icon: SurvivalIcon,
    colours: ["#fb7185", "#e11d48"],
    standing: "lives",
    summary: {
      zh: "开局初始 1~3 点生命（根据题目量自适应），答对 +1 续命，答错 -1 扣血。生命归 0 立即淘汰，全对通关则用时更短者胜！",
      en: "You start with one to three lives. A correct answer adds one, a wrong answer takes one. At zero, you're out.",
    },
    rules: [
      {
        zh: "初始生命关联挑战题量：5 题内 1 心，6-10 题 2 心，11 题以上 3 心。",
        en: "You get one life for up to 5 questions, two for up to 10, and three for more.",
      },
      {
        zh: "答对 1 题生命 +1（积累容错资本），答错 1 题生命 -1，生命扣至 0 立即判负出局！",
        en: "A correct answer earns a life, a wrong one costs a life. Run out and you lose.",
      },
      {
        zh: "双人对战各自独立作答，无缝同步对手剩余心数与题号进度，紧迫感拉满。",
        en: "You both answer every question and see each other's lives.",
      },
      {
        zh: "任意一方生命归 0 瞬间决出胜负；若双方均成功通关，累计答对多且总用时更短者登顶胜者。",
        en: "If you both make it, the most correct answers wins, then the shorter time.",
      },
    ],
  },
  speed: {
    subtitle: { zh: "多人 · 竞速手速争夺", en: "Multiplayer · Speed Contest" },
    Icon: SpeedIcon,
    colours: ["#fbbf24", "#f97316"],
    summary: {
      zh: "题目同时推送，锁定期结束后所有人抢按抢答按钮，答错则开放二次抢答。",
      en: "Everyone sees the question. Once the buzzer unlocks, the first to buzz answers. If that's wrong, the others can buzz.",
    },
    rules: [
      {
        zh: "题目同时推送给所有在场玩家，先进入 2-3 秒「锁定期」，防止手速快到不读题。",
        en: "The buzzer stays locked for two or three seconds so everyone can read.",
      },
      {
        zh: "锁定期结束，所有人可抢按抢答按钮，抢到的人限时作答。",
        en: "Then the first to buzz answers against the clock.",
      },
      {
        zh: "答对计入 1 题；答错则本题抢答权开放给其他人二次抢答。",
        en: "A correct answer scores 1. After a wrong one, the others can buzz.",
      },
      {
        zh: "若所有人都答错，本题作废。固定题量结束后答对题数最多者获胜。",
        en: "If everyone is wrong, nobody scores. The most correct answers wins.",
      },
    ],
  },
  relay: {
    subtitle: { zh: "2-4 人 · 组队刷题", en: "2-4 Players · Team Grind" },
    tag: { zh: "合作", en: "Co-op" },
    Icon: RelayIcon,
    colours: ["#34d399", "#0ea5e9"],
    summary: {
      zh: "组队刷题，不是互相卷。全队共享生命值，在生命耗尽前一起通关。",
      en: "Play together, not against each other. Get through before the team runs out of lives.",
    },
    rules: [
      {
        zh: "小队共用一套卡包，按顺序接力答题，全队共享 5 点生命值。",
        en: "Your team takes turns answering and shares five lives.",
      },
      {
        zh: "答对进度前进；答错扣 1 点生命，轮到下一位队友继续攻克同一道错题。",
        en: "A wrong answer costs a life, and the next player tries the same question.",
      },
      {
        zh: "一道题全队都答错，直接扣生命并进入下一题。",
        en: "If nobody gets it, you move on to the next question.",
      },
      {
        zh: "没有输赢只有通关 / 失败；结算全队正确率与每人贡献答题数。",
        en: "You win or lose as a team.",
      },
    ],
  },
  blind: {
    subtitle: { zh: "2 人 · 策略烧脑", en: "2 Players · Deep Strategy" },
    Icon: BlindIcon,
    colours: ["#818cf8", "#7c3aed"],
    standing: "wins",
    summary: {
      zh: "不是拼手速，拼的是自我认知：你有多确定自己会不会这道题。",
      en: "It's not about speed but about knowing yourself. How sure are you that you'll get it right?",
    },
    rules: [
      {
        zh: "每道题开始前，双方先盲押信心档位：试探 / 笃定 / 确信，此时还看不到题目。",
        en: "Before each question, you both bet on yourselves without seeing it.",
      },
      {
        zh: "双方都落注（或下注倒计时结束，默认按「试探」保底）后，题目才揭示并开始作答计时。",
        en: "The question appears once you've both bet or time is up.",
      },
      {
        zh: "答对的一方赢下本回合；双方都答对则信心高者胜，信心相同则耗时短者胜。",
        en: "If you're both right, the higher bet wins the round, then the shorter time.",
      },
      {
        zh: "双方都答错则信心低者胜——押得越满却答错，输得越亏。",
        en: "If you're both wrong, the lower bet wins.",
      },
    ],
  },
  arena: {
    subtitle: { zh: "3-6 人 · 循环擂台", en: "3-6 Players · Rotating Arena" },
    tag: { zh: "社群", en: "Community" },
    Icon: ArenaIcon,
    colours: ["#facc15", "#eab308"],
    summary: {
      zh: "小型多人循环赛。擂主答对守擂，答错则随机一名攻擂者成为新擂主。",
      en: "One champion takes on everyone else. Beat the champion to take their place.",
    },
    rules: [
      {
        zh: "选出 1 名当前擂主，其余为攻擂者。",
        en: "One player is the champion. The others are challengers.",
      },
      {
        zh: "擂主与第一顺位攻擂者对决同一道卡包题目。",
        en: "The champion and the next challenger answer the same question.",
      },
      {
        zh: "擂主答对累计答对题数并守擂；若攻擂者率先答对则攻擂成功，晋升新擂主。",
        en: "If the champion is right, they stay. If the challenger is right first, they take over.",
      },
      {
        zh: "全场轮换直至题库用完或时间截止，累计答对题数榜前三名登顶领奖台。",
        en: "After the last question, the most correct answers wins.",
      },
    ],
  },
  turn_duel: {
    subtitle: { zh: "轮流出招、先手压制", en: "Take turns to strike, first strike suppresses" },
    Icon: TurnIcon,
    colours: ["#38bdf8", "#6366f1"],
    summary: {
      zh: "双方严格轮流作答，一人一题交替出手。答错不扣血，纯拼正确率与作答速度，题数相同则用时短者胜。",
      en: "You take turns, one question each. The most correct answers wins, then the shorter time.",
    },
    rules: [
      {
        zh: "双方选定同一卡包，开局一次性发放整套题库，每人各答一半。",
        en: "You both play the same deck and answer half the questions each.",
      },
      {
        zh: "开局随机决定先手，之后严格按回合交替：奇数回合先手答，偶数回合后手答。",
        en: "Who starts is random, then you take turns.",
      },
      {
        zh: "限时作答选择题：答对计 1 题；答错不扣生命值，仅本题不得分，直接进入下一轮。",
        en: "A correct answer scores 1. A wrong answer just doesn't score.",
      },
      {
        zh: "胜利条件：全部回合结束后答对题数多者获胜；题数相同时累计答题耗时短者胜，完全相同则平局。",
        en: "The most correct answers wins. If you're level, the shorter time wins.",
      },
    ],
  },
};
