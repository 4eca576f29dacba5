import type { Server } from "node:http";
import type { Socket } from "node:net";

/** More than one is there only for a moment, when the next request comes before the end of an answer is noticed. */
const mostAtOnce = 10;

/**
 * With a few megabytes, somebody could keep the server busy for a minute: by tiny requests without a wait for their answers, or
 * by a body that comes letter by letter. Browsers and proxies wait, and say how long a body is.
 */
export function refuseFloods(server: Server) {
  const underWay = new WeakMap<Socket, number>();
  server.prependListener("request", ({ socket, headers }, response) => {
    const count = (underWay.get(socket) ?? 0) + 1;
    underWay.set(socket, count);
    response.once("close", () => underWay.set(socket, underWay.get(socket)! - 1));
    if (count > mostAtOnce || headers["transfer-encoding"]) socket.destroy();
  });
}
