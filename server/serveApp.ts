import { serveStatic } from "@hono/node-server/serve-static";
import type { Hono } from "hono";

/** The built app, from the folder of its build. */
export function serveApp(http: Hono, folder: string) {
  http.use(
    serveStatic({
      root: folder,
      onFound(path, context) {
        // Names of assets change with their content. All else is asked for anew, so that updates arrive.
        const isAsset = /[\\/]assets[\\/]/.test(path);
        context.header("Cache-Control", isAsset ? "public, max-age=31536000, immutable" : "no-cache");
      },
    }),
  );
}
