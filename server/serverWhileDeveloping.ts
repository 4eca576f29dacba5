import type { Plugin } from "vite";
import type { listenWhileDeveloping } from "./listenWhileDeveloping";

/** Answers the API on the development server, too, from the sources as they are when it starts. */
export function serverWhileDeveloping(): Plugin {
  return {
    name: "server-while-developing",
    apply: "serve",
    configureServer(vite) {
      let server: ReturnType<typeof listenWhileDeveloping> | undefined;
      const start = () => {
        server ??= vite
          .ssrLoadModule("/server/listenWhileDeveloping.ts")
          .then((module) => module.listenWhileDeveloping());
        return server!;
      };
      for (const prefix of ["/api", "/uploads"])
        vite.middlewares.use(prefix, (request, response) => {
          // The prefix is cut off for us, and the server wants the whole address.
          request.url = request.originalUrl;
          start().then(({ listen }) => listen(request, response));
        });
      // The page's own one, by which it hears of changes, has another address.
      vite.httpServer?.on("upgrade", (request, socket, head) => {
        if (request.url?.startsWith("/api/")) start().then(({ upgrade }) => upgrade(request, socket, head));
      });
      vite.httpServer?.once("close", () => server?.then(({ stop }) => stop()));
    },
  };
}
