import { mkdtempSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { findChromium, run } from "./ensureTools.mjs";

const rounds = 9;
/** As in bench/openings.bench.ts. */
const slowness = 6;

const median = (values) => values.toSorted((a, b) => a - b)[values.length >> 1];

/**
 * Whoever drives a browser gets each line of its log together with the place in the code. To know that, the browser reads
 * the whole script once more, which no phone has to do.
 */
export const silence = (browser) =>
  browser.addInitScript(() => {
    console.debug = () => {};
  });

/** Builds the app of a source folder, and gives the address where it is served with its page for measuring. */
async function serveBuild(source, outDir) {
  const { preview } = await import("vite");
  const build = (...more) => {
    const done = run("npx", ["--no-install", "vite", "build", "--logLevel=error", ...more], { cwd: source });
    if (!done) throw new Error(`${source} cannot be built`);
  };
  build(`--outDir=${outDir}`, "--emptyOutDir");
  build("--config=bench/vite.config.ts", `--outDir=${join(outDir, "bench")}`);
  const server = await preview({ root: source, logLevel: "error", build: { outDir }, preview: { port: 0 } });
  return { server, address: server.resolvedUrls.local[0] };
}

/**
 * From a tap on the icon to home with its data: a browser that was just started, the app's files kept for offline, 100,000
 * cards, and a slow phone. The version before takes turns with this one, since machines change their speed.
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
    // Whoever asks a page something brings it a script to read first.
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
      name: `a browser just started, until home has its data; beside it ${revision}`,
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
