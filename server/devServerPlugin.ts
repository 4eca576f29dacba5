import type { Plugin } from "vite";
import type { startDevServer } from "./startDevServer";

/** Vite plugin that serves the API on the development server. Changes to the server's code need a restart. */
export function devServerPlugin(): Plugin {
  return {
    name: "dev-server-api",
    apply: "serve",
    configureServer(vite) {
      let server: ReturnType<typeof startDevServer> | undefined;
      const start = () => {
        server ??= vite.ssrLoadModule("/server/startDevServer.ts").then((module) => module.startDevServer());
        return server!;
      };
      for (const prefix of ["/api", "/uploads"])
        vite.middlewares.use(prefix, (request, response) => {
          // Vite removes the prefix, but the API expects the whole path.
          request.url = request.originalUrl;
          start().then(({ listen }) => listen(request, response));
        });
      // Vite's own WebSocket, for hot reloading, has another path.
      vite.httpServer?.on("upgrade", (request, socket, head) => {
        if (request.url?.startsWith("/api/")) start().then(({ upgrade }) => upgrade(request, socket, head));
      });
      vite.httpServer?.once("close", () => server?.then(({ stop }) => stop()));
    },
  };
}
