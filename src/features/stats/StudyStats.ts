import type { RevlogEntry } from "../../core/db/RevlogEntry";
import { intervalInDays } from "./intervalInDays";

/** Statistics of the reviews in the selected months. */
export interface StudyStats {
  /** The share of repetitions in which the card was remembered. `undefined` if there are none. */
  readonly trueRetention?: number;
  /** Sorted by interval, the shortest first. */
  readonly forgettingCurvePoints: readonly ForgettingCurvePoint[];
  /** The share of remembered cards for each hour of the day. 0 for hours without reviews. */
  readonly hourlyRetention: readonly number[];
  /** Average times for Again, Hard, Good and Easy, in milliseconds. 0 for ratings that were never given. */
  readonly reactionTimeByEase: readonly number[];
  /** The number of reviews by type: learning, repetition, relearning, filtered deck. */
  readonly typeBreakdown: readonly number[];
}

/** The share of cards that were remembered after an interval. */
export interface ForgettingCurvePoint {
  readonly days: number;
  readonly retentionRate: number;
  /** The number of reviews. */
  readonly count: number;
}

type CountedReview = Pick<RevlogEntry, "id" | "ease" | "type" | "time" | "lastIvl">;

interface Tally {
  total: number;
  /** All ratings except Again. */
  remembered: number;
}

const maxPoints = 60;
const quarterHourMs = 900_000;

/** Computes the statistics. It is fastest if the reviews are added in the order of their time. */
export class ReviewCounter {
  private readonly repetitions = emptyTally();
  private readonly hours = Array.from({ length: 24 }, emptyTally);
  private readonly intervals = new Map<number, Tally>();
  private readonly times = Array.from({ length: 4 }, () => ({ count: 0, sum: 0 }));
  private readonly types = [0, 0, 0, 0];
  private quarterHour = Number.NaN;
  private hour = emptyTally();

  /** Each point of the forgetting curve covers `binDays` days of interval. */
  constructor(private readonly binDays: number) {}

  add({ id, ease, type, time, lastIvl }: CountedReview) {
    const isRemembered = ease >= 2;
    count(this.hourOf(id), isRemembered);
    if (type === 1) count(this.repetitions, isRemembered);
    if (this.types[type] !== undefined) this.types[type] += 1;
    const ratingTimes = this.times[ease - 1];
    if (ratingTimes) {
      ratingTimes.count += 1;
      ratingTimes.sum += time;
    }
    if (lastIvl > 0) count(this.intervalOf(lastIvl), isRemembered);
  }

  result(): StudyStats {
    const points = [...this.intervals].toSorted(([a], [b]) => a - b).slice(0, maxPoints);
    return {
      trueRetention: this.repetitions.total > 0 ? rateOf(this.repetitions) : undefined,
      forgettingCurvePoints: points.map(([days, tally]) => ({
        days,
        retentionRate: rateOf(tally),
        count: tally.total,
      })),
      hourlyRetention: this.hours.map(rateOf),
      reactionTimeByEase: this.times.map(({ count, sum }) => (count > 0 ? Math.round(sum / count) : 0)),
      typeBreakdown: this.types,
    };
  }

  /** Hours start at multiples of 15 minutes in every time zone, so few times need the slow conversion. */
  private hourOf(time: number): Tally {
    const quarterHour = Math.floor(time / quarterHourMs);
    if (quarterHour !== this.quarterHour) {
      this.quarterHour = quarterHour;
      this.hour = this.hours[new Date(time).getHours()] as Tally;
    }
    return this.hour;
  }

  private intervalOf(lastIvl: number): Tally {
    const days = Math.floor(intervalInDays(lastIvl) / this.binDays) * this.binDays;
    const existingTally = this.intervals.get(days);
    if (existingTally) return existingTally;
    const tally = emptyTally();
    this.intervals.set(days, tally);
    return tally;
  }
}

const emptyTally = (): Tally => ({ total: 0, remembered: 0 });

function count(tally: Tally, isRemembered: boolean) {
  tally.total += 1;
  if (isRemembered) tally.remembered += 1;
}

const rateOf = ({ total, remembered }: Tally) => (total > 0 ? remembered / total : 0);
