import { mkdirSync, readFileSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { ensureChromium, ensurePackages, run } from "./ensureTools.mjs";

ensurePackages();
ensureChromium();

/** A free port for the server of the end-to-end tests. */
const freePort = () =>
  new Promise((resolve) => {
    const server = createServer().listen(0, () => {
      const { port } = server.address();
      server.close(() => resolve(String(port)));
    });
  });

const results = "test-results/sums";
rmSync(results, { recursive: true, force: true });
mkdirSync(results, { recursive: true });

/** Returns how many tests a runner has reported. A missing report counts as one failure. */
function readCounts(file, read) {
  try {
    return read(JSON.parse(readFileSync(`${results}/${file}`, "utf8")));
  } catch {
    return { passed: 0, failed: 1 };
  }
}

const steps = [
  { name: "types", command: ["tsc", "--noEmit"] },
  { name: "types of the service worker", command: ["tsc", "--noEmit", "--project", "src/serviceWorker"] },
  { name: "lint", command: ["biome", "ci", "--colors=off"] },
  { name: "folders", command: ["node", "scripts/checkFolders.mjs"] },
  {
    name: "logic",
    command: [
      "vitest",
      "run",
      "--reporter=default",
      "--reporter=json",
      `--outputFile.json=${results}/unit.json`,
    ],
    count: () =>
      readCounts("unit.json", ({ numPassedTests, numFailedTests, numFailedTestSuites, testResults }) => ({
        passed: numPassedTests,
        // A test file that does not load has no failed tests, but must count.
        failed: numFailedTests || (numFailedTestSuites && testResults.length ? 1 : 0),
      })),
  },
  {
    name: "journeys",
    command: ["playwright", "test"],
    env: {
      E2E_PORT: process.env.E2E_PORT ?? (await freePort()),
      PLAYWRIGHT_JSON_OUTPUT_FILE: `${results}/journeys.json`,
    },
    count: () =>
      readCounts("journeys.json", ({ stats, errors }) => ({
        passed: stats.expected + stats.flaky,
        failed: stats.unexpected + errors.length,
      })),
  },
];

let passed = 0;
let failed = 0;
const failedSteps = [];
for (const { name, command, env, count } of steps) {
  console.log(`\n— ${name}`);
  const hasPassed = run("npx", ["--no-install", ...command], { env: { ...process.env, ...env } });
  const tests = count?.() ?? { passed: 0, failed: hasPassed ? 0 : 1 };
  passed += tests.passed;
  failed += hasPassed ? tests.failed : Math.max(tests.failed, 1);
  if (!hasPassed || tests.failed > 0) failedSteps.push(name);
}

if (failedSteps.length > 0) console.log(`\nNot passed: ${failedSteps.join(", ")}`);
console.log(`\n${passed} passed, ${failed} failed`);
process.exit(failed === 0 && passed > 0 ? 0 : 1);
