import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { ensureChromium, ensurePackages, findChromium } from "./ensureTools.mjs";
import { measureFirstStart, silence } from "./measureFirstStart.mjs";

// Compares the app's times with the least that the same work can take. See bench/bench.ts.
ensurePackages();

const filter = process.argv.slice(2).join(" ");
const { build, preview } = await import("vite");

const inMs = (value) => `${value < 10 ? value.toFixed(1) : Math.round(value)} ms`.padStart(10);

function print({ name, app, floor, steps = [] }, width) {
  const ratio = app / floor;
  console.log(
    `${name.padEnd(width)}${inMs(app)}${inMs(floor)}${ratio.toFixed(1).padStart(8)}${ratio > 2 ? "  over 2" : ""}`,
  );
  for (const step of steps) console.log(`    ${step}`);
}

async function measureApp() {
  ensureChromium();
  const { chromium } = await import("@playwright/test");
  const folder = mkdtempSync(join(tmpdir(), "bench-"));
  const outDir = join(folder, "app");
  await build({ logLevel: "error", build: { outDir, emptyOutDir: true } });
  await build({
    logLevel: "error",
    configFile: "bench/vite.config.ts",
    build: { outDir: join(outDir, "bench") },
  });
  const server = await preview({ logLevel: "error", build: { outDir }, preview: { port: 0 } });
  const address = server.resolvedUrls.local[0];

  // A profile on disk, since private windows store files in another, slower way.
  const browser = await chromium.launchPersistentContext(join(folder, "profile"), {
    executablePath: findChromium(),
    viewport: { width: 390, height: 844 },
    serviceWorkers: "block",
  });

  try {
    await silence(browser);
    const page = await browser.newPage();
    page.on("pageerror", (error) => console.error(error));
    const tools = await page.context().newCDPSession(page);
    await page.exposeFunction("slowDown", (rate) => tools.send("Emulation.setCPUThrottlingRate", { rate }));
    await page.goto(new URL("bench/", address).href);
    await page.evaluate(() => window.bench.fill());
    const names = (await page.evaluate(() => window.bench.names)).filter((name) => name.includes(filter));
    const width = Math.max(...names.map((name) => name.length));
    console.log(`\n${"100,000 cards".padEnd(width)}${"app".padStart(10)}${"floor".padStart(10)}   ratio`);
    for (const name of names) {
      print(await page.evaluate((name) => window.bench.run(name), name), width);
    }
  } finally {
    await browser.close();
    await server.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

async function measureServer() {
  await build({
    configFile: "server/vite.config.ts",
    logLevel: "error",
    build: { ssr: "bench/server.ts", outDir: "dist-bench" },
  });
  const { measureGames, measureProfile, measureSearch } = await import("../dist-bench/server.js");
  const all = { profile: measureProfile, market: measureSearch, games: measureGames };
  const [, name] = filter.split(" ");
  for (const measure of name ? [all[name]] : Object.values(all)) {
    const result = await measure();
    print(result, result.name.length);
  }
}

const [area, revision] = filter.split(" ");
if (area === "browser") {
  ensureChromium();
  const result = await measureFirstStart(revision);
  print(result, result.name.length);
} else {
  if (area !== "server") await measureApp();
  if (!area || area === "server") await measureServer();
}
