import type { Text } from "../../text/Text";

/** The values of a level. The server uses this table, and the app does until it has reached the server. */
export interface EconomyLevel {
  readonly level: number;
  /** The experience at which the level begins. */
  readonly minXp: number;
  /** For each day. */
  readonly energy: number;
  readonly gems: number;
  readonly dailyXpCap: number;
  readonly title: Text;
  /** The title in games. */
  readonly battleTitle: Text;
}

const level = (
  [number, minXp]: readonly [number, number],
  [energy, gems, dailyXpCap]: readonly [number, number, number],
  [title, battleTitle]: readonly [Text, Text],
): EconomyLevel => ({ level: number, minXp, energy, gems, dailyXpCap, title, battleTitle });

export const economyLevels: readonly EconomyLevel[] = [
  level(
    [1, 0],
    [50, 10, 200],
    [
      { zh: "学海探索者", en: "Explorer" },
      { zh: "新晋决斗者", en: "New Challenger" },
    ],
  ),
  level(
    [2, 100],
    [60, 12, 260],
    [
      { zh: "勤学新芽", en: "Seedling" },
      { zh: "破风先锋", en: "Trailblazer" },
    ],
  ),
  level(
    [3, 400],
    [70, 15, 320],
    [
      { zh: "晨读学子", en: "Early Reader" },
      { zh: "百战擂者", en: "Seasoned Duelist" },
    ],
  ),
  level(
    [4, 1000],
    [80, 18, 380],
    [
      { zh: "记忆行者", en: "Wayfarer" },
      { zh: "疾智游侠", en: "Quick-witted Ranger" },
    ],
  ),
  level(
    [5, 2000],
    [90, 22, 450],
    [
      { zh: "博闻学士", en: "Scholar" },
      { zh: "博闻战将", en: "Well-read Warrior" },
    ],
  ),
  level(
    [6, 3600],
    [100, 26, 520],
    [
      { zh: "知识匠人", en: "Craftsman" },
      { zh: "机谋统领", en: "Master Tactician" },
    ],
  ),
  level(
    [7, 6000],
    [110, 30, 600],
    [
      { zh: "青禾导师", en: "Mentor" },
      { zh: "诛破宗师", en: "Record Breaker" },
    ],
  ),
  level(
    [8, 9500],
    [120, 35, 700],
    [
      { zh: "学海领航", en: "Navigator" },
      { zh: "巅峰战神", en: "Titan of the Peak" },
    ],
  ),
  level(
    [9, 14500],
    [130, 40, 850],
    [
      { zh: "记忆大师", en: "Memory Master" },
      { zh: "无双圣手", en: "The Unrivaled" },
    ],
  ),
  level(
    [10, 21500],
    [150, 50, 1000],
    [
      { zh: "学海宗师", en: "Grand Master" },
      { zh: "全知传说", en: "All-knowing Legend" },
    ],
  ),
];

/** Levels beyond the table have the values of the last one. */
export const economyLevel = (number: number): EconomyLevel | undefined =>
  number < 1 ? undefined : economyLevels[Math.min(number, economyLevels.length) - 1];

export const levelOfXp = (xp: number): EconomyLevel =>
  economyLevels.findLast(({ minXp }) => minXp <= xp) ?? economyLevels[0]!;

/** The experience at which the next level begins. The last level returns its own. */
export const nextLevelXpOf = ({ level, minXp }: EconomyLevel): number => economyLevels[level]?.minXp ?? minXp;
