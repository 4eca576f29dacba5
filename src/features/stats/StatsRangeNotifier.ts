import { atom } from "../../core/state/atom";

/** The months back that all charts can show. */
export const statsRanges = [1, 3, 6, 12] as const;

export type StatsRange = (typeof statsRanges)[number];

/** One range for all charts. It is not kept: each start begins with half a year. */
export const StatsRangeNotifier = atom<StatsRange>(6);
