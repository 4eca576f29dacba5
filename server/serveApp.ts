import { serveStatic } from "@hono/node-server/serve-static";
import type { Hono } from "hono";

/**
 * Serves the built app from its folder. The build compresses the files to a third of their size. Compressing
 * them here would let every visitor keep a processor busy.
 */
export function serveApp(http: Hono, folder: string) {
  const files = serveStatic({
    root: folder,
    precompressed: true,
    onFound(path, context) {
      // Assets are cached for a year, because their names change with their content. Other files are always
      // checked, so that updates arrive.
      const isAsset = /[\\/]assets[\\/]/.test(path);
      context.header("Cache-Control", isAsset ? "public, max-age=31536000, immutable" : "no-cache");
      // Prevents clickjacking: another site could embed the app invisibly under its own buttons.
      context.header("Content-Security-Policy", "frame-ancestors 'self'");
    },
  });
  http.use(async (context, next) => {
    try {
      return await files(context, next);
    } catch (error) {
      // The requested range is not in the file.
      if (error instanceof RangeError) return context.body(null, 416);
      throw error;
    }
  });
}
