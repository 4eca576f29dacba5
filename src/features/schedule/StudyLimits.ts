import type { DeckId } from "../../core/db/ids";
import { readJson } from "../../core/state/storedJson";
import { storedSetting } from "../../core/state/storedSetting";
import type { PreferenceStore } from "../../platform/PreferenceStore";

interface StudyLimitEntry {
  readonly newLimit?: number;
  readonly reviewLimit?: number;
}

/** The learner's limits of cards per day. 0 means no cards, and `noLimit` any number. */
export interface StudyLimits {
  readonly globalNewLimit: number;
  readonly globalReviewLimit: number;
  readonly deckLimits: ReadonlyMap<DeckId, StudyLimitEntry>;
}

/** For study without limits. */
export const noLimit = Number.POSITIVE_INFINITY;

export interface LimitedDeck {
  readonly id: DeckId;
  /** The limits in the deck's own options, if there are any. */
  readonly newPerDay?: number | null;
  readonly reviewsPerDay?: number | null;
}

/** The smallest of the global limit, the deck's entry and its options. For all decks, the global limit. */
export function newLimitFor(limits: StudyLimits, deck?: LimitedDeck): number {
  return smallest(limits.globalNewLimit, deck && limits.deckLimits.get(deck.id)?.newLimit, deck?.newPerDay);
}

export function reviewLimitFor(limits: StudyLimits, deck?: LimitedDeck): number {
  return smallest(
    limits.globalReviewLimit,
    deck && limits.deckLimits.get(deck.id)?.reviewLimit,
    deck?.reviewsPerDay,
  );
}

function smallest(...limits: (number | null | undefined)[]): number {
  return Math.min(...limits.map((limit) => limit ?? noLimit));
}

const newKey = "study_limit_global_new";
const reviewKey = "study_limit_global_review";

export function studyLimitsFromPreferences(store: PreferenceStore): StudyLimits {
  return {
    globalNewLimit: store.getNumber(newKey) ?? 20,
    globalReviewLimit: store.getNumber(reviewKey) ?? 200,
    deckLimits: readDeckLimits(store),
  };
}

function readDeckLimits(store: PreferenceStore): ReadonlyMap<DeckId, StudyLimitEntry> {
  const limits = new Map<DeckId, StudyLimitEntry>();
  const entries = readJson<Record<string, unknown>>(store, "study_limit_deck_map") ?? {};
  for (const [key, entry] of Object.entries(entries)) {
    if (!/^-?\d+$/.test(key) || typeof entry !== "object" || entry === null) continue;
    const { newLimit, reviewLimit } = entry as Record<string, unknown>;
    limits.set(Number(key) as DeckId, { newLimit: whole(newLimit), reviewLimit: whole(reviewLimit) });
  }
  return limits;
}

const whole = (value: unknown) => (typeof value === "number" ? Math.trunc(value) : undefined);

/** `set(StudyLimitsNotifier, { ...limits, globalNewLimit: 25 })` changes and stores a global limit. */
export const StudyLimitsNotifier = storedSetting<StudyLimits>({
  read: studyLimitsFromPreferences,
  write: (store, { globalNewLimit, globalReviewLimit }) => {
    store.set(newKey, globalNewLimit);
    store.set(reviewKey, globalReviewLimit);
  },
});
