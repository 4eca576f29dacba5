import { mkdtempSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { findChromium, run } from "./ensureTools.mjs";

const rounds = 9;
/** The same as in bench/slowPhone.ts. */
const slowness = 6;

const median = (values) => values.toSorted((a, b) => a - b)[values.length >> 1];

/**
 * Disables debug logs. For each line, a browser that is controlled by a script looks up the place in the
 * code, and for that parses the whole script again. Phones do not have to do this.
 */
export const silence = (browser) =>
  browser.addInitScript(() => {
    console.debug = () => {};
  });

/** Builds the app from a source folder, and returns the address where it is served with the bench page. */
async function serveBuild(source, outDir) {
  const { preview } = await import("vite");
  const build = (...more) => {
    const isBuilt = run("npx", ["--no-install", "vite", "build", "--logLevel=error", ...more], {
      cwd: source,
    });
    if (!isBuilt) throw new Error(`The build in ${source} has failed`);
  };
  build(`--outDir=${outDir}`, "--emptyOutDir");
  build("--config=bench/vite.config.ts", `--outDir=${join(outDir, "bench")}`);
  const server = await preview({ root: source, logLevel: "error", build: { outDir }, preview: { port: 0 } });
  return { server, address: server.resolvedUrls.local[0] };
}

/**
 * Measures the time from a tap on the icon until home has its data: in a new browser process, with the app's
 * files cached for offline use, 100,000 cards, and a slow phone. An earlier version is measured in turn with
 * this one, since machines change their speed.
 */
export async function measureFirstStart(revision = "HEAD~1") {
  const { chromium } = await import("@playwright/test");
  const folder = mkdtempSync(join(tmpdir(), "first-start-"));
  const before = join(folder, "source");
  const servers = [];

  const open = async (profile) => {
    const browser = await chromium.launchPersistentContext(profile, {
      executablePath: findChromium(),
      viewport: { width: 390, height: 844 },
    });
    await silence(browser);
    return { browser, page: browser.pages()[0] ?? (await browser.newPage()) };
  };

  async function prepare(name, source) {
    const { server, address } = await serveBuild(source, join(folder, name));
    servers.push(server);
    const profile = join(folder, `${name}-profile`);
    const { browser, page } = await open(profile);
    await page.goto(new URL("bench/", address).href);
    await page.evaluate(() => {
      localStorage.setItem("preference.has_completed_card_onboarding", "true");
      return window.bench.fill();
    });
    await page.goto(address);
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
    await browser.close();
    return { address, profile, times: [] };
  }

  async function start({ address, profile, times }) {
    const { browser, page } = await open(profile);
    const tools = await browser.newCDPSession(page);
    await tools.send("Emulation.setCPUThrottlingRate", { rate: slowness });
    await page.goto(address, { waitUntil: "commit" });
    // Evaluating something in the page makes it parse a script first, which would delay the start.
    await wait(3000);
    const marks = await page.waitForFunction(() => {
      const at = (step) => performance.getEntriesByName(`startup:${step}`)[0]?.startTime;
      return at("home.dataReady") && { first: at("main.entry"), ready: at("home.dataReady") };
    });
    times.push(await marks.jsonValue());
    await browser.close();
  }

  try {
    if (!run("git", ["worktree", "add", "--quiet", "--detach", before, revision])) process.exit(1);
    symlinkSync(resolve("node_modules"), join(before, "node_modules"));
    const versions = [await prepare("now", process.cwd()), await prepare("before", before)];
    for (let round = 0; round < rounds; round += 1) for (const version of versions) await start(version);
    const [now, earlier] = versions.map(({ times }) => ({
      ready: median(times.map(({ ready }) => ready)),
      first: median(times.map(({ first }) => first)),
    }));
    return {
      name: `start in a new browser until home has its data, compared with ${revision}`,
      app: now.ready,
      floor: earlier.ready,
      steps: [`before the app's first line: ${Math.round(now.first)} ms, ${Math.round(earlier.first)} ms`],
    };
  } finally {
    for (const server of servers) await server.close();
    run("git", ["worktree", "remove", "--force", before]);
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
