import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import icons from "unplugin-icons/vite";
import { VitePWA } from "vite-plugin-pwa";
import { defineConfig } from "vitest/config";
import packageJson from "./package.json" with { type: "json" };
import { buildNumber } from "./scripts/buildNumber.mjs";
import { compressFiles } from "./scripts/compressFiles.mjs";
import { findPackages, writeLicenses } from "./scripts/licenses.mjs";
import { devServerPlugin } from "./server/devServerPlugin.ts";
import { readRegistration } from "./server/settings/registration.ts";
import { readServerAddress } from "./server/settings/serverAddress.ts";
import { readSigningSettings, testSigningSettings } from "./server/settings/signingSettings.ts";
import { webManifest } from "./src/serviceWorker/webManifest.ts";

export const iconComponents = () =>
  icons({
    compiler: "jsx",
    jsx: "react",
    // Screen readers would say "image" for each icon. Icons with a meaning have a label, and override this.
    iconCustomizer: (_collection, _icon, props) => {
      props["aria-hidden"] = "true";
    },
  });

/** The output folder, which differs from build to build. */
let builtInto = "dist";

/**
 * The service worker checks this hash. A proxy may respond with a page of its own, which must not be cached
 * in place of a file until the next release.
 */
const integrityOf = (file: string) =>
  `sha384-${createHash("sha384")
    .update(readFileSync(join(builtInto, file)))
    .digest("base64")}`;

const build = buildNumber();

export default defineConfig(({ mode }) => ({
  define: {
    __APP_BUILD__: build,
    __APP_VERSION__: JSON.stringify(packageJson.version),
    __REGISTRATION__: JSON.stringify(readRegistration()),
    __SERVER_ADDRESS__: JSON.stringify(readServerAddress()),
    __SIGNING__: JSON.stringify(mode === "test" ? testSigningSettings : readSigningSettings()),
  },
  plugins: [
    devServerPlugin(),
    {
      name: "output-folder",
      configResolved({ build }) {
        builtInto = build.outDir;
      },
    },
    {
      // For the server, which tells open apps of a newer build.
      name: "build-number",
      generateBundle() {
        const source = JSON.stringify({ version: packageJson.version, build });
        this.emitFile({ type: "asset", fileName: "build.json", source });
      },
    },
    {
      name: "server-address",
      transformIndexHtml(html) {
        const address = readServerAddress();
        // Games use a WebSocket, whose URL has another scheme.
        return html.replace("%SERVER_ADDRESS%", address && `${address} ${address.replace(/^http/, "ws")}`);
      },
    },
    {
      name: "launch-picture",
      transformIndexHtml: {
        order: "post",
        // Style sheets in the head block the first paint. Below the launch screen, they do not.
        handler: (html, { bundle = {} }) => {
          const sheets = /\n *<link rel="stylesheet"[^>]*>/g;
          // Otherwise the font only loads with the first text, and the page is laid out twice.
          const font = Object.keys(bundle).find((file) => file.includes("nunito-latin-wght"));
          const early = `<link rel="preload" href="/${font}" as="font" type="font/woff2" crossorigin>`;
          return html
            .replace("</head>", font ? `  ${early}\n  </head>` : "</head>")
            .replace("%ICON%", readFileSync("public/icon.svg", "utf8"))
            .replace(sheets, "")
            .replace("\n  </body>", `${html.match(sheets)?.join("") ?? ""}\n  </body>`);
        },
      },
    },
    findPackages,
    writeLicenses,
    react(),
    tailwindcss(),
    iconComponents(),
    VitePWA({
      // The app does this itself, after its start.
      injectRegister: false,
      includeManifestIcons: false,
      strategies: "injectManifest",
      srcDir: "src/serviceWorker",
      filename: "sw.ts",
      injectManifest: {
        globPatterns: ["**/*.{js,css,html,svg,png,woff2,wasm,mp3,md}"],
        globIgnores: [
          // Variants of SQLite that the app does not use.
          "**/sqlite3-{worker1,opfs-async-proxy}*.js",
          // Thirty megabytes for text recognition in photos. Cached once a learner has downloaded them.
          "**/ort-wasm*.wasm",
          // Fifteen more for dictation, cached in the same way.
          "**/sherpa-onnx*.wasm",
          // Phones keep the installed app's icons themselves.
          "icon-*512.png",
        ],
        maximumFileSizeToCacheInBytes: 8 * 1024 * 1024,
        manifestTransforms: [
          (files) => ({ manifest: files.map((file) => ({ ...file, integrity: integrityOf(file.url) })) }),
        ],
      },
      manifest: webManifest,
    }),
    {
      name: "packed-files",
      apply: "build",
      // After the service worker, which is compressed as well.
      enforce: "post",
      closeBundle: { order: "post", sequential: true, handler: () => compressFiles(builtInto) },
    },
  ],
  worker: {
    format: "es",
    plugins: () => [findPackages],
    rolldownOptions: { checks: { pluginTimings: false }, output: { codeSplitting: false } },
  },
  // The SQLite package looks for its .wasm file beside its own module.
  optimizeDeps: { exclude: ["@sqlite.org/sqlite-wasm"] },
  build: {
    target: "es2022",
    chunkSizeWarningLimit: 900,
    rolldownOptions: {
      // Hides half a page of warnings at the first start.
      checks: { pluginTimings: false },
      output: {
        codeSplitting: {
          groups: [
            { name: "home", tags: ["$initial"] },
            // Icons that several pages use are in one file: there are sixty, of half a kilobyte each.
            { name: "icons", test: /^~icons\//, minShareCount: 2 },
          ],
        },
      },
    },
  },
  test: {
    environment: "node",
    // Tests take a second at most, but longer on a busy machine.
    testTimeout: 30_000,
    silent: "passed-only",
    projects: [
      { extends: true, test: { name: "app", include: ["src/**/*.test.{ts,tsx}", "scripts/*.test.mjs"] } },
      {
        extends: true,
        // One after another in one process, since they share a database that takes a while to open.
        test: {
          name: "server",
          include: ["server/**/*.test.ts"],
          isolate: false,
          fileParallelism: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
}));
