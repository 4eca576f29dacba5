import { defineConfig } from "@playwright/test";
import { findChromium } from "./scripts/ensureTools.mjs";

const port = Number(process.env.E2E_PORT ?? 4180);

/** Journeys through the built app, as a person on a phone. */
export default defineConfig({
  testDir: "e2e",
  outputDir: "test-results/journeys",
  // A game takes a minute, reading a photo as long, and the machine may have other work.
  timeout: 240_000,
  expect: { timeout: 20_000 },
  fullyParallel: true,
  workers: 4,
  retries: process.env.CI ? 1 : 0,
  reporter: process.env.PLAYWRIGHT_JSON_OUTPUT_FILE ? [["list"], ["json"]] : "list",
  use: {
    baseURL: `http://localhost:${port}/`,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: "en-GB",
    timezoneId: "Asia/Shanghai",
    // It would answer for the pages that tests put in the app's place.
    serviceWorkers: "block",
    trace: "retain-on-failure",
    launchOptions: { executablePath: findChromium() },
  },
  webServer: {
    command: "node scripts/serve.mjs",
    env: { PORT: String(port), DATABASE_URL: "memory", AI_URL: "scripted", PUSH_NEARBY: "1" },
    port,
    // It builds what has changed.
    timeout: 300_000,
    reuseExistingServer: !process.env.CI,
  },
});
