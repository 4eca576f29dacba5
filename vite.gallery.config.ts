import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { testSigningSettings } from "./server/settings/signingSettings.ts";
import { iconComponents } from "./vite.config.ts";

/** Builds the gallery of cards, which is not part of the app. */
export default defineConfig({
  define: {
    __APP_VERSION__: '"gallery"',
    __APP_BUILD__: 0,
    __SERVER_ADDRESS__: '""',
    __SIGNING__: JSON.stringify(testSigningSettings),
  },
  plugins: [react(), tailwindcss(), iconComponents()],
  base: "./",
  publicDir: false,
  build: {
    target: "es2022",
    outDir: ".cache/gallery",
    emptyOutDir: true,
    chunkSizeWarningLimit: 900,
    rolldownOptions: { input: "gallery.html" },
  },
});
