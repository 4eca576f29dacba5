import { defineConfig } from "vite";

/** Builds the server for Node. */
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
      // All in one folder, because the server looks for the scripts of its worker threads beside itself.
      output: { chunkFileNames: "[name]-[hash].js" },
    },
    outDir: "dist-server",
    emptyOutDir: true,
    target: "node20",
    sourcemap: true,
  },
});
