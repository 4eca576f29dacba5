import { ensurePackages } from "./ensureTools.mjs";

// Everything from a fresh clone to the running app: packages, build, server.
ensurePackages();
const { build, preview } = await import("vite");
await build({ logLevel: "warn" });
const server = await preview({ preview: { port: Number(process.env.PORT ?? 4173), host: process.env.HOST } });
console.log(`\n  Quorvale is running at ${server.resolvedUrls?.local[0]}\n  Ctrl+C stops it.\n`);
