import { defineConfig } from "vite";

/** The server as plain JavaScript, for Node to run. */
export default defineConfig({
  publicDir: false,
  build: {
    ssr: true,
    rolldownOptions: {
      checks: { pluginTimings: false },
      input: [
        "server/main.ts",
        "server/moveDatabase.ts",
        "server/account/passwordWorker.js",
        "server/voices/speakWorker.js",
        "server/documents/readDocument.js",
      ],
      // All in one folder: whatever starts a thread looks for its script beside itself.
      output: { chunkFileNames: "[name]-[hash].js" },
    },
    outDir: "dist-server",
    emptyOutDir: true,
    target: "node20",
    sourcemap: true,
  },
});
