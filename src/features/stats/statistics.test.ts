import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { provideDatabase } from "../../core/db/appDatabaseProvider";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { type Container, createContainer } from "../../core/state/createContainer";
import type { LoadedAtom } from "../../core/state/loaded";
import { reload } from "../../core/state/reload";
import { clockProvider } from "../../core/state/services";
import { presentTimeProvider } from "../../core/state/todayProvider";
import { fixedClock } from "../../platform/Clock";
import { addTestCards } from "../schedule/addTestCards";
import { type StatsRange, StatsRangeNotifier } from "./StatsRangeNotifier";
import { statsJobs } from "./statsJobs";
import { stubbornCountProvider } from "./stubbornCountProvider";
import { studyOverviewProvider } from "./studyOverviewProvider";
import { studyStatsProvider } from "./studyStatsProvider";
import { studyTotalsProvider } from "./studyTotalsProvider";

// A few days after daylight saving time has started in New York, on 8 March.
const now = "2026-03-12T10:00:00";
const clock = fixedClock(now);
let database: AppDatabase;
let app: Container;

beforeEach(async () => {
  database = await openTestCollection(statsJobs);
});
afterEach(() => {
  vi.unstubAllEnvs();
});

function openIn(timeZone: string) {
  vi.stubEnv("TZ", timeZone);
  clock.set(now);
  app = createContainer([provideDatabase(database), clockProvider.provide(clock)]);
}

async function load<Data>(source: LoadedAtom<Data>): Promise<Data> {
  await reload(app, [source]);
  return app.get(source).data as Data;
}

/** Adds a year and a half of reviews at all hours, with all kinds of intervals that logs contain. */
async function addReviews() {
  const intervals = [-600, 0, 1, 3, 9, 40, 172_800, 259_200_000];
  const last = clock.now() - 60_000;
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatements(
      "INSERT INTO revlog (id, cid, ease, ivl, last_ivl, time, type) VALUES (?, ?, ?, ?, ?, ?, ?)",
      Array.from({ length: 6000 }, (_, index) => [
        last - index * 7_654_321,
        index % 50,
        1 + ((index * 7) % 4),
        5,
        intervals[index % 8]!,
        1000 + ((index * 37) % 9000),
        index % 5,
      ]),
    ),
  );
}

/** Computes the same figure with a single statement. SQLite uses the same time zone. */
async function computeInSql(sql: string, params: readonly (string | number)[] = []) {
  const rows = await database.runSelect<Record<string, number>>(sql, params);
  return rows.map((row) => Object.values(row));
}

const localDay = "strftime('%Y-%m-%d', id / 1000, 'unixepoch', 'localtime')";
const localHour = "CAST(strftime('%H', id / 1000, 'unixepoch', 'localtime') AS INTEGER)";
const remembered = "avg(ease >= 2)";

describe.each(["Asia/Shanghai", "America/New_York"])("in %s", (timeZone) => {
  it.each([
    [1, "2026-02-12", 1],
    [6, "2025-09-12", 10],
    [12, "2025-03-12", 10],
  ] as const)("matches plain SQL for %i months", async (months: StatsRange, first, binDays) => {
    openIn(timeZone);
    await addReviews();
    app.set(StatsRangeNotifier, months);
    const since = `${localDay} >= '${first}'`;
    const days = `CASE WHEN last_ivl >= 86400000 THEN last_ivl / 86400000
      WHEN last_ivl >= 86400 THEN last_ivl / 86400 ELSE last_ivl END / ${binDays} * ${binDays}`;

    const stats = await load(studyStatsProvider);
    expect([[stats.trueRetention]]).toEqual(
      await computeInSql(`SELECT ${remembered} FROM revlog WHERE type = 1 AND ${since}`),
    );
    expect(stats.forgettingCurvePoints.map((point) => Object.values(point))).toEqual(
      await computeInSql(
        `SELECT ${days} AS days, ${remembered}, count(*) FROM revlog WHERE last_ivl > 0 AND ${since} GROUP BY 1`,
      ),
    );
    expect([...stats.hourlyRetention.entries()]).toEqual(
      await computeInSql(`SELECT ${localHour} AS hour, ${remembered} FROM revlog WHERE ${since} GROUP BY 1`),
    );
    expect(stats.reactionTimeByEase.map((time) => [time])).toEqual(
      await computeInSql(`SELECT CAST(round(avg(time)) AS INTEGER) FROM revlog WHERE ${since} GROUP BY ease`),
    );
    expect(stats.typeBreakdown.map((count) => [count])).toEqual(
      await computeInSql(`SELECT count(*) FROM revlog WHERE type <= 3 AND ${since} GROUP BY type`),
    );
  });

  it("counts the reviews of each day, and updates after midnight while the page is open", async () => {
    openIn(timeZone);
    await addReviews();
    const perDay = await computeInSql(
      `SELECT count(*) FROM revlog GROUP BY ${localDay} ORDER BY ${localDay}`,
    );
    const today = await load(studyOverviewProvider);
    expect(today.dailyReviewCounts.map((count) => [count])).toEqual(perDay.slice(-186));
    expect(today).toMatchObject({ today: "2026-03-12", streakDays: perDay.length, activeDays: 60 });

    const close = app.sub(studyOverviewProvider, () => {});
    clock.set("2026-03-13T00:00:01");
    app.set(presentTimeProvider);
    const tomorrow = await vi.waitUntil(() => {
      const { data } = app.get(studyOverviewProvider);
      return data !== today && data;
    });
    close();
    expect(tomorrow).toMatchObject({ today: "2026-03-13", streakDays: perDay.length, activeDays: 59 });
    expect(tomorrow.dailyReviewCounts.slice(-3)).toEqual([...today.dailyReviewCounts.slice(-2), 0]);
  });

  it("does not block other queries while it counts", async () => {
    openIn(timeZone);
    await addReviews();
    let isCounting = true;
    const counting = load(studyTotalsProvider).then(() => {
      isCounting = false;
    });
    let answers = 0;
    for (; isCounting; answers += 1) {
      await database.runSelect("SELECT 1");
      // The job sometimes waits for the event loop, which these awaits alone would never let run.
      if (answers % 50 === 49) await new Promise((resolve) => setTimeout(resolve));
    }
    await counting;
    expect(answers).toBeGreaterThan(10);
  });

  it("sums up all reviews", async () => {
    openIn(timeZone);
    await addReviews();
    const totals = await load(studyTotalsProvider);
    expect([[totals.goodAnswerRate, totals.totalStudyHours]]).toEqual(
      await computeInSql("SELECT avg(ease >= 3), sum(time) / 3600000.0 FROM revlog"),
    );
  });
});

it("counts a card as stubborn after three misses, also in learning steps, or with a low ease factor", async () => {
  openIn("Asia/Shanghai");
  const missed = (minute: number) => ({ at: `2026-03-12T09:0${minute}:00`, type: 0, ease: 1 });
  await addTestCards(database, [
    { reviews: [missed(1), missed(2), missed(3)] },
    { reviews: [missed(4), missed(5)] },
    { lapses: 3 },
    { factor: 1300 },
    { factor: 0, lapses: 2 },
  ]);
  expect(await load(stubbornCountProvider)).toBe(3);
});
