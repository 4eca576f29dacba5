import type { RevlogEntry } from "../../core/db/RevlogEntry";
import { intervalInDays } from "./intervalInDays";

/** What the reviews of the chosen months say. */
export interface StudyStats {
  /** Of the repeated cards, the share that was remembered. Nothing while there are none. */
  readonly trueRetention?: number;
  /** By interval, shortest first. */
  readonly forgettingCurvePoints: readonly ForgettingCurvePoint[];
  /** The share remembered in each of the 24 hours of the day; 0 for an hour without reviews. */
  readonly hourlyRetention: readonly number[];
  /** Average milliseconds of the answers Again, Hard, Good and Easy; 0 for one that was never given. */
  readonly reactionTimeByEase: readonly number[];
  /** How many reviews of learning, repeated, relearned and filtered cards. */
  readonly typeBreakdown: readonly number[];
}

/** How much was remembered after an interval of so many days. */
export interface ForgettingCurvePoint {
  readonly days: number;
  readonly retentionRate: number;
  /** Reviews. */
  readonly count: number;
}

type CountedReview = Pick<RevlogEntry, "id" | "ease" | "type" | "time" | "lastIvl">;

interface Tally {
  total: number;
  /** With any rating but Again. */
  remembered: number;
}

const mostPoints = 60;
const quarterHourMs = 900_000;

/** Adds up reviews, in the order of their time. */
export class ReviewCounter {
  private readonly repeated = emptyTally();
  private readonly hours = Array.from({ length: 24 }, emptyTally);
  private readonly intervals = new Map<number, Tally>();
  private readonly times = Array.from({ length: 4 }, () => ({ count: 0, sum: 0 }));
  private readonly types = [0, 0, 0, 0];
  private quarterHour = Number.NaN;
  private hour = emptyTally();

  /** The forgetting curve has a point for each `binDays` of interval. */
  constructor(private readonly binDays: number) {}

  add({ id, ease, type, time, lastIvl }: CountedReview) {
    const isRemembered = ease >= 2;
    count(this.hourOf(id), isRemembered);
    if (type === 1) count(this.repeated, isRemembered);
    if (this.types[type] !== undefined) this.types[type] += 1;
    const answers = this.times[ease - 1];
    if (answers) {
      answers.count += 1;
      answers.sum += time;
    }
    if (lastIvl > 0) count(this.intervalOf(lastIvl), isRemembered);
  }

  result(): StudyStats {
    const points = [...this.intervals].toSorted(([a], [b]) => a - b).slice(0, mostPoints);
    return {
      trueRetention: this.repeated.total > 0 ? rateOf(this.repeated) : undefined,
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

  /** All clocks of the world change on a quarter of an hour, so the calendar is asked only that often. */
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
    const known = this.intervals.get(days);
    if (known) return known;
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
