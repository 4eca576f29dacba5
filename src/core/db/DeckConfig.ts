import type { Day } from "../text/days";
import {
  type JsonCodec,
  jsonBoolean,
  jsonId,
  jsonInteger,
  jsonList,
  jsonNumber,
  jsonObject,
  jsonOneOf,
  jsonText,
  required,
} from "../text/JsonCodec";
import type { Text } from "../text/Text";
import type { DeckConfigId } from "./ids";

export interface NewCardConfig {
  readonly perDay: number;
  /** Learning steps in minutes. */
  readonly delays: readonly number[];
  /** The order of new cards: 0 as added, 1 random. */
  readonly order: number;
  /** The first number is the minimum interval, in days, after the learning steps. */
  readonly ints: readonly number[];
  readonly bury: boolean;
}

export interface RevCardConfig {
  readonly perDay: number;
  readonly maxIvl: number;
  /** Days between two cards of one note. More than 1 has an effect even without `bury`. */
  readonly minSpace: number;
  readonly bury: boolean;
}

export interface LapseCardConfig {
  /** Relearning steps in minutes. */
  readonly delays: readonly number[];
  readonly minInt: number;
  readonly leechFails: number;
  readonly leechAction: number;
}

const studyScenarioNames = ["longTerm", "shortTermExam"] as const;
export type StudyScenario = (typeof studyScenarioNames)[number];

const studyPaceNames = ["easy", "balanced", "solid"] as const;
export type StudyPace = (typeof studyPaceNames)[number];

/** A preset of deck options; several decks may share one. */
export interface DeckConfig {
  readonly id: DeckConfigId;
  readonly name: string;
  readonly mod: number;
  readonly usn: number;
  readonly newConfig: NewCardConfig;
  readonly revConfig: RevCardConfig;
  readonly lapseConfig: LapseCardConfig;
  readonly desiredRetention: number;
  readonly autoplay: boolean;
  readonly replayq: boolean;
  /** In seconds. */
  readonly maxTaken: number;
  readonly stopTimerOnAnswer: boolean;
  readonly waitForAudio: boolean;
  readonly timer: number;
  readonly scenario: StudyScenario;
  /** The day of the exam that the deck is studied for. */
  readonly examDay?: Day;
  readonly retention: StudyPace;
}

export const defaultNewConfig: NewCardConfig = {
  perDay: 20,
  delays: [1, 10],
  order: 0,
  ints: [1, 4, 7],
  bury: false,
};
export const defaultRevConfig: RevCardConfig = { perDay: 200, maxIvl: 36500, minSpace: 1, bury: false };
const defaultLapseConfig: LapseCardConfig = { delays: [10], minInt: 1, leechFails: 8, leechAction: 0 };

export function deckConfig(parts: Pick<DeckConfig, "id"> & Partial<DeckConfig>): DeckConfig {
  return {
    name: "Default",
    mod: 0,
    usn: -1,
    newConfig: defaultNewConfig,
    revConfig: defaultRevConfig,
    lapseConfig: defaultLapseConfig,
    desiredRetention: 0.9,
    autoplay: true,
    replayq: true,
    maxTaken: 60,
    stopTimerOnAnswer: true,
    waitForAudio: false,
    timer: 0,
    scenario: "longTerm",
    retention: "balanced",
    ...parts,
  };
}

const integers = jsonList(jsonInteger);

export const deckConfigJson = jsonObject(deckConfig, {
  id: required(jsonId<DeckConfigId>()),
  name: jsonText,
  mod: jsonInteger,
  usn: jsonInteger,
  newConfig: jsonObject((parts) => ({ ...defaultNewConfig, ...parts }), {
    perDay: jsonInteger,
    delays: integers,
    order: jsonInteger,
    ints: integers,
    bury: jsonBoolean,
  }),
  revConfig: jsonObject((parts) => ({ ...defaultRevConfig, ...parts }), {
    perDay: jsonInteger,
    maxIvl: jsonInteger,
    minSpace: jsonInteger,
    bury: jsonBoolean,
  }),
  lapseConfig: jsonObject((parts) => ({ ...defaultLapseConfig, ...parts }), {
    delays: integers,
    minInt: jsonInteger,
    leechFails: jsonInteger,
    leechAction: jsonInteger,
  }),
  desiredRetention: jsonNumber,
  autoplay: jsonBoolean,
  replayq: jsonBoolean,
  maxTaken: jsonInteger,
  stopTimerOnAnswer: jsonBoolean,
  waitForAudio: jsonBoolean,
  timer: jsonInteger,
  scenario: jsonOneOf(studyScenarioNames),
  retention: jsonOneOf(studyPaceNames),
  examDay: jsonText as JsonCodec<string> as JsonCodec<Day>,
});

export const studyScenarios: Record<StudyScenario, { label: Text; explanation: Text }> = {
  longTerm: {
    label: { zh: "长期积累", en: "Long-term Retention" },
    explanation: {
      zh: "注重记忆深度与长期留存，复习节奏相对宽松",
      en: "Focuses on deep recall and long-term retention with relaxed intervals",
    },
  },
  shortTermExam: {
    label: { zh: "短期应试", en: "Short-term Exam" },
    explanation: {
      zh: "强化短期记忆与高频冲刺，快速覆盖大量词汇",
      en: "Emphasizes fast sprints and intense repetition for near exams",
    },
  },
};

interface PacePreset {
  label: Text;
  explanation: Text;
  desiredRetention: number;
}

export const studyPaces: Record<StudyPace, PacePreset> = {
  easy: {
    label: { zh: "轻松", en: "Relaxed" },
    explanation: {
      zh: "增长快、复习量小，日均复习量轻便",
      en: "Fast intervals, low daily load, relaxed rhythm",
    },
    desiredRetention: 0.85,
  },
  balanced: {
    label: { zh: "均衡", en: "Balanced" },
    explanation: {
      zh: "每 10 个词约忘 1 个，日均复习量适中",
      en: "Standard Anki rate (~90%), moderate daily workload",
    },
    desiredRetention: 0.9,
  },
  solid: {
    label: { zh: "牢固", en: "Solid" },
    explanation: {
      zh: "追求高熟练度，日均复习量大但记忆扎实",
      en: "High mastery, higher daily review load with rock-solid memory",
    },
    desiredRetention: 0.95,
  },
};
