import { serveStatic } from "@hono/node-server/serve-static";
import type { Hono } from "hono";

/**
 * The built app, from the folder of its build. Packed it is a third as large, and few proxies do that unasked. The build does it
 * once: here, every visitor could keep a processor busy.
 */
export function serveApp(http: Hono, folder: string) {
  const files = serveStatic({
    root: folder,
    precompressed: true,
    onFound(path, context) {
      // Names of assets change with their content. All else is asked for anew, so that updates arrive.
      const isAsset = /[\\/]assets[\\/]/.test(path);
      context.header("Cache-Control", isAsset ? "public, max-age=31536000, immutable" : "no-cache");
      // A page of somebody else could lay the app under its own buttons.
      context.header("Content-Security-Policy", "frame-ancestors 'self'");
    },
  });
  http.use(async (context, next) => {
    try {
      return await files(context, next);
    } catch (error) {
      // A part was asked for that the file does not have.
      if (error instanceof RangeError) return context.body(null, 416);
      throw error;
    }
  });
}
