import type { RequestListener } from "node:http";
import type { Plugin } from "vite";

/** Answers the API on the development server, too, from the sources as they are when it starts. */
export function serverWhileDeveloping(): Plugin {
  return {
    name: "server-while-developing",
    apply: "serve",
    configureServer(vite) {
      let listener: Promise<RequestListener> | undefined;
      for (const prefix of ["/api", "/uploads"])
        vite.middlewares.use(prefix, (request, response) => {
          // The prefix is cut off for us, and the server wants the whole address.
          request.url = request.originalUrl;
          listener ??= vite
            .ssrLoadModule("/server/listenWhileDeveloping.ts")
            .then((module) => module.listenWhileDeveloping());
          listener.then((listen) => listen(request, response));
        });
    },
  };
}
