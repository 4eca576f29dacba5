/*
 * Describes the options of a deck as data, so that a page can show them without code for each one.
 * Each setting joins its texts and kind of control with a `read` and a `write` function for one
 * value in a `DeckConfig`. Settings form titled groups, and the groups form the general list or
 * one of the advanced tabs. Nothing is stored here: `write` returns a changed copy, and the caller
 * has to keep it and save it.
 */
import type { DeckConfig, LapseCardConfig, NewCardConfig, RevCardConfig } from "../../../core/db/DeckConfig";
import type { Text } from "../../../core/text/Text";
import type { StudyLimits } from "../../schedule/StudyLimits";
import { texts } from "../texts";

interface Field<Value> {
  readonly label: Text;
  readonly help: Text;
  read(config: DeckConfig): Value;
  /**
   * Must return a new object and leave `config` as it is. `saveDeck` compares the options with the
   * loaded ones by identity, so a change in place would not be saved. For the same reason, writing
   * an equal value still counts as a change.
   */
  write(config: DeckConfig, value: Value): DeckConfig;
}

/** One option of a deck, with its control. */
export type DeckSetting =
  | (Field<number> & {
      /**
       * Tells the kinds apart. Checking it narrows the setting to its value type and to extra
       * fields such as `min` or `example`.
       */
      readonly control: "stepper";
      /**
       * The lowest value. The type has no field for a highest one.
       */
      readonly min: number;
      readonly step: number;
      /** The limit for all decks, which applies if it is lower. */
      readonly generalLimit?: (limits: StudyLimits) => number;
    })
  | (Field<number> & { readonly control: "choice"; readonly options: readonly Text[] })
  | (Field<boolean> & { readonly control: "switch" })
  | (Field<readonly number[]> & { readonly control: "steps"; readonly example: Text });

export interface DeckSettingGroup {
  readonly title: Text;
  readonly settings: readonly DeckSetting[];
  readonly note?: Text;
}

/**
 * Copies both levels. Changing only `perDay` to 30 keeps the learning steps, the order and all
 * other options for new cards, and the old objects stay unchanged.
 */
const changeNewConfig = (config: DeckConfig, changes: Partial<NewCardConfig>): DeckConfig => ({
  ...config,
  newConfig: { ...config.newConfig, ...changes },
});
const changeRevConfig = (config: DeckConfig, changes: Partial<RevCardConfig>): DeckConfig => ({
  ...config,
  revConfig: { ...config.revConfig, ...changes },
});
const changeLapseConfig = (config: DeckConfig, changes: Partial<LapseCardConfig>): DeckConfig => ({
  ...config,
  lapseConfig: { ...config.lapseConfig, ...changes },
});

const dailyLimits: DeckSettingGroup = {
  title: texts.dailyLimits,
  settings: [
    {
      control: "stepper",
      label: texts.newPerDay,
      help: texts.newPerDayHelp,
      min: 0,
      step: 1,
      read: (config) => config.newConfig.perDay,
      write: (config, perDay) => changeNewConfig(config, { perDay }),
      // If the deck allows 50 new cards and all decks together 20, the 20 applies. The deck's own
      // value stays 50, because `read` does not consider this limit.
      generalLimit: (limits) => limits.globalNewLimit,
    },
    {
      control: "stepper",
      label: texts.reviewsPerDay,
      help: texts.reviewsPerDayHelp,
      min: 0,
      step: 1,
      read: (config) => config.revConfig.perDay,
      write: (config, perDay) => changeRevConfig(config, { perDay }),
      generalLimit: (limits) => limits.globalReviewLimit,
    },
    {
      control: "choice",
      label: texts.newOrder,
      help: texts.newOrderHelp,
      options: [texts.orderAdded, texts.orderRandom],
      read: (config) => config.newConfig.order,
      write: (config, order) => changeNewConfig(config, { order }),
    },
  ],
};

const audioAndTimer: DeckSettingGroup = {
  title: texts.audioAndTimer,
  settings: [
    {
      control: "switch",
      label: texts.autoplay,
      help: texts.autoplayHelp,
      read: (config) => config.autoplay,
      write: (config, autoplay) => ({ ...config, autoplay }),
    },
    {
      control: "switch",
      label: texts.replayQuestion,
      help: texts.replayQuestionHelp,
      read: (config) => config.replayq,
      write: (config, replayq) => ({ ...config, replayq }),
    },
    {
      control: "switch",
      label: texts.waitForAudio,
      help: texts.waitForAudioHelp,
      read: (config) => config.waitForAudio,
      write: (config, waitForAudio) => ({ ...config, waitForAudio }),
    },
    {
      control: "switch",
      label: texts.showTimer,
      help: texts.showTimerHelp,
      // The options hold a number where the switch needs a boolean. Only 1 reads as on, and
      // writing gives 1 or 0.
      read: (config) => config.timer === 1,
      write: (config, isShown) => ({ ...config, timer: Number(isShown) }),
    },
    {
      control: "stepper",
      label: texts.maxAnswerSeconds,
      help: texts.maxAnswerSecondsHelp,
      min: 5,
      step: 5,
      read: (config) => config.maxTaken,
      write: (config, maxTaken) => ({ ...config, maxTaken }),
    },
    {
      control: "switch",
      label: texts.stopTimer,
      help: texts.stopTimerHelp,
      read: (config) => config.stopTimerOnAnswer,
      write: (config, stopTimerOnAnswer) => ({ ...config, stopTimerOnAnswer }),
    },
  ],
};

export const generalSettings = [dailyLimits, audioAndTimer];

const newCardSettings: readonly DeckSettingGroup[] = [
  {
    title: texts.learningAndGraduating,
    settings: [
      {
        control: "steps",
        label: texts.learningSteps,
        help: texts.learningStepsHelp,
        example: texts.learningStepsExample,
        // The steps are one value: `write` replaces the whole list and does not merge it with the
        // old one.
        read: (config) => config.newConfig.delays,
        write: (config, delays) => changeNewConfig(config, { delays }),
      },
      {
        control: "stepper",
        label: texts.graduatingInterval,
        help: texts.graduatingIntervalHelp,
        min: 1,
        step: 1,
        // The graduating interval is the first entry of a list. An empty list shows as 1, the
        // lowest value of the stepper.
        read: (config) => config.newConfig.ints[0] ?? 1,
        write: (config, first) => {
          // Replaces the first entry and keeps the later ones: with 3, [1, 4, 7] becomes [3, 4,
          // 7]. An empty list is filled up first, so 3 also gives [3, 4, 7]. The 0 is never
          // stored, since the destructuring skips it.
          const [, ...later] = config.newConfig.ints.length > 0 ? config.newConfig.ints : [0, 4, 7];
          return changeNewConfig(config, { ints: [first, ...later] });
        },
      },
    ],
  },
  {
    title: texts.siblingStrategy,
    settings: [
      {
        control: "switch",
        label: texts.buryNew,
        help: texts.buryNewHelp,
        read: (config) => config.newConfig.bury,
        write: (config, bury) => changeNewConfig(config, { bury }),
      },
    ],
    note: texts.siblingNote,
  },
];

const reviewSettings: readonly DeckSettingGroup[] = [
  {
    title: texts.reviewMaximum,
    settings: [
      {
        control: "stepper",
        label: texts.maxInterval,
        help: texts.maxIntervalHelp,
        min: 1,
        step: 10,
        // The exam uses the same value. `withExamDays` lowers it to the days until the exam: a
        // maximum of 100 becomes 30 when the learner enters 30 days. `withScenario` replaces it
        // together with all other options.
        read: (config) => config.revConfig.maxIvl,
        write: (config, maxIvl) => changeRevConfig(config, { maxIvl }),
      },
    ],
  },
  {
    title: texts.reviewSiblings,
    settings: [
      {
        control: "stepper",
        label: texts.siblingMinInterval,
        help: texts.siblingMinIntervalHelp,
        min: 0,
        step: 1,
        read: (config) => config.revConfig.minSpace,
        write: (config, minSpace) => changeRevConfig(config, { minSpace }),
      },
      {
        control: "switch",
        label: texts.buryReviews,
        help: texts.buryReviewsHelp,
        // Independent of the switch for new cards, which has a `bury` of its own in `newConfig`.
        read: (config) => config.revConfig.bury,
        write: (config, bury) => changeRevConfig(config, { bury }),
      },
    ],
  },
];

const lapseSettings: readonly DeckSettingGroup[] = [
  {
    title: texts.relearning,
    settings: [
      {
        control: "steps",
        label: texts.relearningSteps,
        help: texts.relearningStepsHelp,
        example: texts.relearningStepsExample,
        // These are apart from the learning steps of new cards, although both fields are called
        // `delays`. Changing one list leaves the other as it is.
        read: (config) => config.lapseConfig.delays,
        write: (config, delays) => changeLapseConfig(config, { delays }),
      },
      {
        control: "stepper",
        label: texts.relearnMinInterval,
        help: texts.relearnMinIntervalHelp,
        min: 1,
        step: 1,
        read: (config) => config.lapseConfig.minInt,
        write: (config, minInt) => changeLapseConfig(config, { minInt }),
      },
    ],
  },
  {
    title: texts.leeches,
    settings: [
      {
        control: "stepper",
        label: texts.leechThreshold,
        help: texts.leechThresholdHelp,
        min: 1,
        step: 1,
        read: (config) => config.lapseConfig.leechFails,
        write: (config, leechFails) => changeLapseConfig(config, { leechFails }),
      },
      {
        control: "choice",
        label: texts.leechAction,
        help: texts.leechActionHelp,
        options: [texts.leechTag, texts.leechSuspend],
        read: (config) => config.lapseConfig.leechAction,
        write: (config, leechAction) => changeLapseConfig(config, { leechAction }),
      },
    ],
  },
];

/**
 * The keys identify the tabs, and the type below is derived from them. A tab added here therefore
 * becomes a valid `DeckOptionsAdvancedTab` by itself, and renaming a key makes the type checker
 * report places that still use the old one.
 */
export const advancedSettings = {
  newCard: { title: texts.newCardsTab, groups: newCardSettings },
  reviewCard: { title: texts.reviewsTab, groups: reviewSettings },
  lapseCard: { title: texts.lapsesTab, groups: lapseSettings },
};
export type DeckOptionsAdvancedTab = keyof typeof advancedSettings;
