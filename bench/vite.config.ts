import react from "@vitejs/plugin-react";
import icons from "unplugin-icons/vite";
import { defineConfig } from "vite";

/** The bench page has the same origin as the built app, so it uses the same collection. */
export default defineConfig({
  root: import.meta.dirname,
  base: "/bench/",
  plugins: [react(), icons({ compiler: "jsx", jsx: "react" })],
  // No bench sends requests to a server.
  define: { __SERVER_ADDRESS__: '""', __SIGNING__: "{}" },
  worker: { format: "es" },
  build: {
    target: "es2022",
    outDir: "../.cache/bench/bench",
    emptyOutDir: true,
    chunkSizeWarningLimit: 2000,
  },
});
