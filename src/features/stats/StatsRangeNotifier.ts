import { atom } from "../../core/state/atom";

/** The ranges that the learner can choose, in months. */
export const statsRanges = [1, 3, 6, 12] as const;

export type StatsRange = (typeof statsRanges)[number];

/** The range of all charts. It is not stored, so each start of the app begins with half a year. */
export const StatsRangeNotifier = atom<StatsRange>(6);
