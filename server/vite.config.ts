import { defineConfig } from "vite";

/** The server as plain JavaScript, for Node to run. */
export default defineConfig({
  publicDir: false,
  build: {
    ssr: "server/main.ts",
    outDir: "dist-server",
    emptyOutDir: true,
    target: "node20",
    sourcemap: true,
  },
});
