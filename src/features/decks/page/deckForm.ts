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

/** A deck on the options page, before it is saved. */
export interface CreateDeckState {
  /** None for a new deck. */
  readonly editingDeckId?: DeckId;
  /** The deck's own name, as typed. */
  readonly name: string;
  readonly parentDeckName?: string;
  readonly config: DeckConfig;
  /** The options with which an edited deck came. */
  readonly loadedConfig?: DeckConfig;
  /** Until the exam; none where it is over and nobody has named the next one. */
  readonly examDays?: number;
}

/** The usual options for a way of learning. Every new deck begins with them. */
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

/** Puts every option back to what suits the scenario. */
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
 * No card may wait beyond the exam. A later exam leaves the intervals as short as they are. While the days are being
 * typed, `before` is the deck as it was: on the way to 45 stands a 4.
 */
export function withExamDays(
  state: CreateDeckState,
  { examDays, now }: { examDays: number; now: number },
  before = state,
): CreateDeckState {
  if (!(examDays > 0)) return state;
  const { config } = state;
  const longest = before.examDays === undefined ? defaultRevConfig : before.config.revConfig;
  const maxIvl = Math.min(examDays, longest.maxIvl);
  const examDay = addDays(studyDayOf(now), examDays);
  return { ...state, examDays, config: { ...config, examDay, revConfig: { ...config.revConfig, maxIvl } } };
}

const stepPieces = (text: string) => text.split(/[\s,，、;；]+/).filter(Boolean);
const isStep = (piece: string) => /^[+-]?\d+$/.test(piece);

/** What is typed among the minutes and is no whole number. */
export const oddSteps = (text: string) => stepPieces(text).filter((piece) => !isStep(piece));

/** Minutes between blanks or commas; nothing while something else is among them, or nothing at all is typed. */
export function parseSteps(text: string): number[] | undefined {
  const pieces = stepPieces(text);
  return pieces.length > 0 && pieces.every(isStep) ? pieces.map(Number) : undefined;
}

/** Creates the deck, or gives it its new name and options: all of it or nothing. */
export const saveDeck = collectionWrite(
  async (
    transaction,
    { editingDeckId: id, config, loadedConfig, now, ...state }: CreateDeckState & { now: number },
  ): Promise<DeckId> => {
    if (typedDeckName(state.name) === "") throw new Refusal(texts.deckNeedsName);
    const name = typedDeckName(state.name, state.parentDeckName);
    if (id === undefined) return DeckRepository.createDeck(transaction, { name, options: config, now });
    await DeckRepository.changeDeckName(transaction, { id, name, now });
    // A deck without options of its own knows only the general daily limits, and a new name brings it no others.
    if (config !== loadedConfig)
      await DeckRepository.saveDeckOptions(transaction, { id, options: config, now });
    return id;
  },
);
