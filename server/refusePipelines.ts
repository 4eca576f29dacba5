import type { Server } from "node:http";
import type { Socket } from "node:net";

/** More than one is there only for a moment, when the next request comes before the end of an answer is noticed. */
const mostAtOnce = 10;

/**
 * Browsers and proxies wait for an answer before they ask again on the same connection. Whoever does not could keep the
 * server busy for a minute with a few megabytes of tiny requests.
 */
export function refusePipelines(server: Server) {
  const underWay = new WeakMap<Socket, number>();
  server.prependListener("request", ({ socket }, response) => {
    const count = (underWay.get(socket) ?? 0) + 1;
    underWay.set(socket, count);
    response.once("close", () => underWay.set(socket, underWay.get(socket)! - 1));
    if (count > mostAtOnce) socket.destroy();
  });
}
