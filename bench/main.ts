/*
 * Runs the benches inside the page and offers them to the script through window.bench. Each result
 * compares the median time of the app with that of a floor, measured in alternation. Database
 * benches share one worker and its connection, which are kept in module variables; measurements
 * that open the collection themselves stop that worker first. The name given to run decides the
 * path, and an unknown name throws.
 */
import { connectDatabase } from "../src/core/db/device/connectDatabase";
import type { AppDatabase } from "../src/core/db/engine/AppDatabase";
import { aiBenches } from "./ai.bench";
import { type BenchResult, fillFixture, runFloor, runUndo } from "./bench";
import { benches } from "./benches";
import { effectBenches } from "./effects.bench";
import { marketBenches } from "./market.bench";
import { openingBenches } from "./openings.bench";
import { endOf, type StartStep, startApp, startEmptyPage, startName, stepLines } from "./start.bench";
import { tapBenches } from "./taps.bench";
import { typingBenches } from "./typing.bench";

/** The page on which `npm run bench` measures. The script runs the benches one by one. */
declare global {
  interface Window {
    bench: { names: string[]; fill(): Promise<void>; run(name: string): Promise<BenchResult> };
  }
}

const pageBenches = [
  ...openingBenches,
  ...tapBenches,
  ...typingBenches,
  ...marketBenches,
  ...aiBenches,
  ...effectBenches,
];

/**
 * The worker that may hold the collection's files, and the connection to it. openBareEngine sets
 * only the worker, so a worker can be running while there is no database.
 */
let running: Worker | undefined;
let database: AppDatabase | undefined;

/** The next worker can only open the collection when this one has released its files. */
async function stopWorker() {
  running?.terminate();
  running = undefined;
  database = undefined;
  // terminate() gives no signal when the files are free, so a fixed pause has to do.
  await new Promise((resolve) => setTimeout(resolve, 300));
}

/**
 * Wraps the start function so that the worker is recorded whenever connectDatabase calls it.
 * Without that, stopWorker could not terminate it.
 */
function startDatabase(start: () => Worker): AppDatabase {
  database = connectDatabase(() => {
    running = start();
    return running;
  });
  return database;
}

async function benchDatabase(): Promise<AppDatabase> {
  // Without a connection, a worker from openBareEngine may still be running and has to go first.
  if (!database) await stopWorker();
  return (
    database ?? startDatabase(() => new Worker(new URL("./worker.ts", import.meta.url), { type: "module" }))
  );
}

async function timed(action: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await action();
  return performance.now() - start;
}

async function openCollection(): Promise<number> {
  await stopWorker();
  // The time covers starting the worker, opening the collection and answering a first query. The
  // pauses in stopWorker stay outside.
  const time = await timed(() =>
    startDatabase(
      () => new Worker(new URL("../src/app/collectionWorker.ts", import.meta.url), { type: "module" }),
    ).runSelect("SELECT 1"),
  );
  await stopWorker();
  return time;
}

async function openBareEngine(): Promise<number> {
  await stopWorker();
  return timed(async () => {
    const worker = new Worker(new URL("./floorWorker.ts", import.meta.url), { type: "module" });
    running = worker;
    // The first message from the worker ends the measurement, whatever it contains. The worker
    // then keeps running until the next stopWorker.
    await new Promise((resolve, reject) => {
      worker.addEventListener("message", resolve);
      worker.addEventListener("error", reject);
    });
  });
}

/**
 * Picks a value that was really measured: index 3 of 7 sorted times, or the upper of the two
 * middle ones if the count is even. There must be at least one value.
 */
const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] as number;

/** Runs both sides in turn, so that changes in the machine's speed affect both. */
async function measure(rounds: number, app: () => Promise<number>, floor: () => Promise<number>) {
  const times: { app: number; floor: number }[] = [];
  // The properties are evaluated in order, so the floor finishes before the app side starts in
  // each round.
  for (let round = 0; round < rounds; round += 1) times.push({ floor: await floor(), app: await app() });
  return { app: median(times.map((time) => time.app)), floor: median(times.map((time) => time.floor)) };
}

const opening = "collection: opening it";

async function measureStart(): Promise<BenchResult> {
  const starts: StartStep[][] = [];
  const times = await measure(
    7,
    async () => {
      await stopWorker();
      const steps = await startApp();
      starts.push(steps);
      return endOf(steps);
    },
    async () => endOf(await startEmptyPage()),
  );
  // The median is one of the measured ends, unchanged, so strict equality finds the start it came
  // from. Its steps therefore add up to the reported time.
  const typical = starts.find((steps) => endOf(steps) === times.app) ?? [];
  return { name: startName, ...times, steps: stepLines(typical) };
}

window.bench = {
  names: [startName, opening, ...[...benches, ...pageBenches].map((bench) => bench.name)],

  async fill() {
    await (await benchDatabase()).runJob(fillFixture, { now: Date.now() });
  },

  async run(name) {
    if (name === startName) return measureStart();
    if (name === opening) return { name, ...(await measure(7, openCollection, openBareEngine)) };
    const ofPage = pageBenches.find((candidate) => candidate.name === name);
    // Some of these start the app, which needs the collection for itself.
    if (ofPage) await stopWorker();
    if (ofPage) return { name, ...(await measure(ofPage.rounds, ofPage.app, ofPage.floor)) };
    const bench = benches.find((candidate) => candidate.name === name);
    if (!bench) throw new Error(`No such bench: ${name}`);
    const onStage = async (run: (stage: AppDatabase) => Promise<number>) => {
      // Such a bench gets a newly started worker for each measurement, on both sides.
      if (bench.isFirst) await stopWorker();
      const stage = await benchDatabase();
      // Waits until the worker answers, so that its start is not counted in the measurement.
      await stage.runSelect("SELECT 1");
      const time = await run(stage);
      // Runs after the time is taken, for app and floor alike, so that the next measurement finds
      // the data as before.
      if (bench.undo) await stage.runJob(runUndo, { name });
      return time;
    };
    // The app side is timed here around the whole call, while the floor's time is the number that
    // the runFloor job returns.
    const times = await measure(
      bench.rounds ?? 9,
      () => onStage((stage) => timed(() => bench.app(stage))),
      () => onStage((stage) => stage.runJob(runFloor, { name })),
    );
    return { name, ...times, steps: bench.steps?.(times) };
  },
};
