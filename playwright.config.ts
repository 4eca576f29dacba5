import { defineConfig } from "@playwright/test";
import { findChromium } from "./scripts/ensureTools.mjs";

const port = Number(process.env.E2E_PORT ?? 4180);

/** End-to-end tests, which use the built app like a learner on a phone. */
export default defineConfig({
  testDir: "e2e",
  outputDir: "test-results/journeys",
  // A match takes a minute, recognizing text in a photo as long, and the machine may be slow or busy.
  timeout: 480_000,
  expect: { timeout: 60_000 },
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
    // A service worker would respond before the routes that tests define.
    serviceWorkers: "block",
    trace: "retain-on-failure",
    launchOptions: { executablePath: findChromium() },
  },
  webServer: {
    command: "node scripts/serve.mjs",
    env: { PORT: String(port), DATABASE_URL: "memory", AI_URL: "scripted", PUSH_NEARBY: "1" },
    port,
    // The command first builds what has changed.
    timeout: 300_000,
    reuseExistingServer: !process.env.CI,
  },
});
