import fc from "fast-check";

interface WalkOptions {
  /** How many sequences `npm test` tries. `npm run walk` tries new ones until it is stopped. */
  readonly runs: number;
  /** The maximum length of a sequence. */
  readonly maxSteps: number;
}

/** `npm run walk` sets both. */
const { WALK_SEED: seed = "1", WALK_SECONDS: seconds = "0" } = process.env;

/**
 * For tests: compares the app with a small model, in random sequences of what a learner does. Reports the shortest
 * sequence that fails, and the seed that repeats it.
 */
export async function takeWalks<Model extends object, App>(
  commands: fc.Arbitrary<fc.AsyncCommand<Model, App>>[],
  start: () => Promise<{ model: Model; real: App }>,
  { runs, maxSteps }: WalkOptions,
): Promise<void> {
  const sequences = fc.commands(commands, { maxCommands: maxSteps, size: "max" });
  const walks = fc.asyncProperty(sequences, (sequence) => fc.asyncModelRun(start, sequence));
  const end = Date.now() + Number(seconds) * 1000;
  // On a busy machine, `npm test` reports the shortest sequence so far, before the test times out.
  const interruptAfterTimeLimit = Number(seconds) > 0 ? undefined : 20_000;
  let next = Number(seed);
  do await fc.assert(walks, { seed: next++, numRuns: runs, interruptAfterTimeLimit });
  while (Date.now() < end);
}
