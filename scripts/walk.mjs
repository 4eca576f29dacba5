import { randomInt } from "node:crypto";
import { readdirSync } from "node:fs";
import { ensurePackages, run } from "./ensureTools.mjs";

// Tries new random sequences until one fails, or until it is stopped. `npm run walk -- study` only takes the walks
// with this word in their path, and `WALK_SEED=… npm run walk` begins with the sequences that have failed.
ensurePackages();

const words = process.argv.slice(2);
const walks = readdirSync("src", { recursive: true }).filter(
  (path) => path.includes(".walk.test.") && (words.length === 0 || words.some((word) => path.includes(word))),
);
if (walks.length === 0) throw new Error(`No walk has "${words.join('" or "')}" in its path`);
for (let seed = process.env.WALK_SEED ?? randomInt(2 ** 31); ; seed = randomInt(2 ** 31)) {
  console.log(`\nWALK_SEED=${seed}`);
  // Each sequence leaves a collection in memory, which only the end of the process frees.
  const env = { ...process.env, WALK_SEED: String(seed), WALK_SECONDS: "20" };
  const command = [
    "vitest",
    "run",
    "--testTimeout=3600000",
    // The logs of thousands of sequences would hide the one that failed.
    "--silent=true",
    ...walks,
  ];
  if (!run("npx", ["--no-install", ...command], { env })) process.exit(1);
}
