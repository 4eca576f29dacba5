import { collectionWrite } from "../../../core/db/collectionWrite";
import {
  type DeckConfig,
  deckConfig,
  defaultNewConfig,
  defaultRevConfig,
  type StudyPace,
  type StudyScenario,
  studyPaces,
} from "../../../core/db/DeckConfig";
import { DeckRepository } from "../../../core/db/DeckRepository";
import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import { type DeckConfigId, type DeckId, defaultDeckConfigId } from "../../../core/db/ids";
import { addDays, studyDayOf } from "../../../core/text/days";
import { ownDeckName, parentDeckName } from "../../../core/text/deckNames";
import { daysUntilExam, examDayOf } from "../../schedule/exam";
import { typedDeckName } from "../deckActions";
import { texts } from "../texts";

/** The values on the options page, before they are saved. */
export interface CreateDeckState {
  /** `undefined` for a new deck. */
  readonly editingDeckId?: DeckId;
  /** The deck's name as typed, without its parent. */
  readonly name: string;
  readonly parentDeckName?: string;
  readonly config: DeckConfig;
  /** The options that an existing deck had when the page opened. */
  readonly loadedConfig?: DeckConfig;
  /** Days until the exam. `undefined` if the exam is over, until the learner enters the next one. */
  readonly examDays?: number;
}

/** The default options for a scenario and a pace. New decks start with them. */
export function deckConfigForScenario({
  id = defaultDeckConfigId,
  name = "Default",
  scenario = "longTerm",
  pace = "balanced",
}: {
  id?: DeckConfigId;
  name?: string;
  scenario?: StudyScenario;
  pace?: StudyPace;
} = {}): DeckConfig {
  const isExam = scenario === "shortTermExam";
  return deckConfig({
    id,
    name,
    scenario,
    retention: pace,
    desiredRetention: studyPaces[pace].desiredRetention,
    newConfig: {
      ...defaultNewConfig,
      ...(isExam && { perDay: 50, delays: [1, 5, 10] }),
    },
  });
}

export function newDeck(parentDeckName?: string): CreateDeckState {
  return { name: "", parentDeckName, config: deckConfigForScenario(), examDays: 30 };
}

export async function loadDeckForEditing(
  reader: CollectionReader,
  { id, now }: { id: DeckId; now: number },
): Promise<CreateDeckState> {
  const deck = (await DeckRepository.getAllDecks(reader)).find((candidate) => candidate.id === id);
  if (!deck) throw new Error(`There is no deck ${id}`);
  const { name, conf } = deck;
  const stored = await DeckRepository.readDeckConfig(reader, conf);
  const options = stored ?? deckConfigForScenario({ id: conf, name });
  const config = { ...options, examDay: examDayOf(options) };
  return {
    ...newDeck(parentDeckName(name)),
    editingDeckId: id,
    name: ownDeckName(name),
    config,
    loadedConfig: config,
    ...(config.examDay && { examDays: daysUntilExam(config, now) }),
  };
}

/** Resets all options to the defaults of the scenario. */
export function withScenario(
  state: CreateDeckState,
  { scenario, now }: { scenario: StudyScenario; now: number },
): CreateDeckState {
  const { id, name, retention: pace } = state.config;
  const next = { ...state, config: deckConfigForScenario({ id, name, scenario, pace }) };
  return scenario === "shortTermExam" ? withExamDays(next, { examDays: state.examDays ?? 30, now }) : next;
}

export function withPace(state: CreateDeckState, pace: StudyPace): CreateDeckState {
  const { desiredRetention } = studyPaces[pace];
  return { ...state, config: { ...state.config, retention: pace, desiredRetention } };
}

/**
 * Limits the intervals to the days until the exam. A later exam does not make them longer again. On the way to
 * 45, the field contains a 4, which must not shorten them. So the previous limit is that of
 * `stateBeforeTyping`.
 */
export function withExamDays(
  state: CreateDeckState,
  { examDays, now }: { examDays: number; now: number },
  stateBeforeTyping = state,
): CreateDeckState {
  if (!(examDays > 0)) return state;
  const { config } = state;
  const longest =
    stateBeforeTyping.examDays === undefined ? defaultRevConfig : stateBeforeTyping.config.revConfig;
  const maxIvl = Math.min(examDays, longest.maxIvl);
  const examDay = addDays(studyDayOf(now), examDays);
  return { ...state, examDays, config: { ...config, examDay, revConfig: { ...config.revConfig, maxIvl } } };
}

const stepPieces = (text: string) => text.split(/[\s,，、;；]+/).filter(Boolean);
const isStep = (piece: string) => /^[+-]?\d+$/.test(piece);

/** Returns the typed steps that are not whole numbers. */
export const findInvalidSteps = (text: string) => stepPieces(text).filter((piece) => !isStep(piece));

/** Parses minutes between spaces or commas. Returns `undefined` if there are none, or one is invalid. */
export function parseSteps(text: string): number[] | undefined {
  const pieces = stepPieces(text);
  return pieces.length > 0 && pieces.every(isStep) ? pieces.map(Number) : undefined;
}

/** Creates a deck, or changes its name and options, in one transaction. */
export const saveDeck = collectionWrite(
  async (
    transaction,
    { editingDeckId: id, config, loadedConfig, now, ...state }: CreateDeckState & { now: number },
  ): Promise<DeckId> => {
    if (typedDeckName(state.name) === "") throw new Refusal(texts.deckNeedsName);
    const name = typedDeckName(state.name, state.parentDeckName);
    if (id === undefined) return DeckRepository.createDeck(transaction, { name, options: config, now });
    await DeckRepository.changeDeckName(transaction, { id, name, now });
    // Renaming must not add options: a deck without its own has no daily limits but the general ones.
    if (config !== loadedConfig)
      await DeckRepository.saveDeckOptions(transaction, { id, options: config, now });
    return id;
  },
);
